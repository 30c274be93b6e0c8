using System.Buffers.Binary;
using System.Globalization;
using System.Text;
using System.Text.Json;
using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>Web requests to the room server: downloads of stored drawings, and the check whether a room exists.</summary>
partial class WolfRoom
{
    const int MaxDownloadTries = 3;
    const double DownloadRetryDelay = 2, QueryTimeout = 8;

    int activeDownloadCount;

    /// <summary>Live drawing steps wait while stored drawings are downloaded.</summary>
    bool downloading_binary => activeDownloadCount > 0;

    /// <summary>
    /// Downloads the drawing of one board.
    /// In the response, <c>dynamic</c> contains the blocks of steps (<c>List&lt;byte[]&gt;</c>)
    /// and <c>dynamic2</c> their step counts (<c>List&lt;int&gt;</c>), ready for <see cref="Wolf.StepBucket.Merge"/>.
    /// </summary>
    /// <param name="retry">Whether to try up to three times.</param>
    /// <param name="synced">Whether the board is still being drawn on.</param>
    public Task<Wolf.Response> DownloadPlayerBucket(string key, bool retry, bool synced) =>
        Download([synced ? "binary_sync" : "binary", ID, key], retry, ByteArrayToByteArrayList);

    /// <summary>
    /// Downloads all drawings of the room.
    /// The response is the same as for one board, but with dictionaries by board key.
    /// </summary>
    public Task<Wolf.Response> DownloadPlayerBucketAll(string? room, bool retry) =>
        Download(["binary_all", room ?? ID], retry, ByteArrayToByteArrayDictionary);

    /// <summary>Downloads the drawings of one round and chain.</summary>
    public Task<Wolf.Response> DownloadPlayerBucketAll(int round, int group, string? room, bool retry) =>
        Download(["binary_all", room ?? ID, $"{round}", $"{group}"], retry, ByteArrayToByteArrayDictionary);

    /// <summary>
    /// Checks whether the server has the room: OK, ROOM_NOT_FOUND, or SERVER_ERROR if that can't be found out.
    /// </summary>
    /// <param name="empty">True for a voice room, which counts even if nobody is in it.</param>
    public async Task<Wolf.ResponseCode> Query(string id, bool empty)
    {
        if (await app.FindCurrentAddress(app.ServerIPForJoining(id)) is not { } server)
            return Wolf.ResponseCode.SERVER_ERROR;
        var response = await Web.Get(AddressOf(server.Server, empty ? "query_empty" : "query", id), timeout: QueryTimeout);
        try
        {
            if (response.IsOk && WireJson.Parse(response.Text) is WireMap map && map.GetValueOrDefault("exists") is bool exists)
                return exists ? Wolf.ResponseCode.OK : Wolf.ResponseCode.ROOM_NOT_FOUND;
        }
        catch (JsonException)
        {
        }
        LogError($"The server doesn't answer whether a room exists: {response.Error ?? response.Text}");
        return Wolf.ResponseCode.SERVER_ERROR;
    }

    /// <summary>Splits the drawing of one board into blocks of steps.</summary>
    /// <exception cref="InvalidDataException">The bytes aren't a drawing.</exception>
    public static (List<int> Counts, List<byte[]> Blocks) ByteArrayToByteArrayList(byte[] bytes)
    {
        List<int> counts = [];
        List<byte[]> blocks = [];
        for (var remainingBytes = bytes.AsSpan(); remainingBytes.Length > 0;)
            AddBlock(ref remainingBytes, counts, blocks);
        return (counts, blocks);
    }

    /// <summary>Splits a download with the drawings of several boards.</summary>
    /// <exception cref="InvalidDataException">The download is incomplete, or a length isn't a number.</exception>
    public static (Dictionary<string, List<int>> Counts, Dictionary<string, List<byte[]>> Blocks)
        ByteArrayToByteArrayDictionary(byte[] bytes)
    {
        Dictionary<string, List<int>> counts = [];
        Dictionary<string, List<byte[]>> blocks = [];
        for (var remainingBytes = bytes.AsSpan(); remainingBytes.Length > 0;)
        {
            var keyLength = ParseLength(TakeBytes(ref remainingBytes, 2));
            var key = Encoding.UTF8.GetString(TakeBytes(ref remainingBytes, keyLength));
            var sectionLength = ParseLength(TakeBytes(ref remainingBytes, 8));
            var section = TakeBytes(ref remainingBytes, sectionLength);

            counts[key] = [];
            blocks[key] = [];
            while (section.Length > 0)
                AddBlock(ref section, counts[key], blocks[key]);
        }
        return (counts, blocks);

        static int ParseLength(ReadOnlySpan<byte> digits) =>
            int.TryParse(digits, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var length)
                ? length
                : throw new InvalidDataException("no length");
    }

    static void AddBlock(ref Span<byte> remainingBytes, List<int> counts, List<byte[]> blocks)
    {
        var count = BinaryPrimitives.ReadInt32LittleEndian(TakeBytes(ref remainingBytes, 4));
        if (count < 0)
            throw new InvalidDataException($"{count} steps");
        counts.Add(count);
        // The last block may be incomplete. Unpacking it will fail later.
        var length = Math.Min(Wolf.StepBucket.GetRemainingBytesCountFromReadCount(count), remainingBytes.Length);
        blocks.Add(TakeBytes(ref remainingBytes, (int)length).ToArray());
    }

    static Span<byte> TakeBytes(ref Span<byte> remainingBytes, int length)
    {
        if (length < 0 || length > remainingBytes.Length)
            throw new InvalidDataException("The drawing is cut short.");
        var taken = remainingBytes[..length];
        remainingBytes = remainingBytes[length..];
        return taken;
    }

    static string AddressOf(string ip, params ReadOnlySpan<string> path)
    {
        var address = $"http://{ip}";
        foreach (var part in path)
            address += $"/{Web.Escape(part)}";
        return address;
    }

    async Task<Wolf.Response> Download<TCounts, TBlocks>(string[] path, bool retry, Func<byte[], (TCounts, TBlocks)> parse)
    {
        activeDownloadCount++;
        try
        {
            for (var tries = 1; ; tries++)
            {
                var response = await Web.Get(AddressOf(ip, path), maxBytes: 64 << 20);
                try
                {
                    if (response.IsOk)
                    {
                        var (counts, blocks) = parse(response.Bytes);
                        return new() { dynamic = blocks, dynamic2 = counts };
                    }
                    LogError($"Drawing: {response.Error}");
                }
                catch (InvalidDataException e)
                {
                    LogError($"Drawing: {e.Message}");
                }
                if (!retry || tries == MaxDownloadTries)
                    return Wolf.Response.Failed(Wolf.ResponseCode.SERVER_ERROR);
                await Clocks.Delay(DownloadRetryDelay);
            }
        }
        finally
        {
            activeDownloadCount--;
        }
    }
}
