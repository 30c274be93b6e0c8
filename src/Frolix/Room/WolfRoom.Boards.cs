using System.Buffers.Binary;
using System.Globalization;
using System.Text;
using System.Text.Json;
using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>What the server answers to plain requests: stored drawings, and whether a room exists.</summary>
partial class WolfRoom
{
    const int MaxDownloadTries = 3;
    const double DownloadRetryDelay = 2, QueryTimeout = 8;

    int activeDownloadCount;

    /// <summary>Live drawings wait for the stored ones.</summary>
    bool downloading_binary => activeDownloadCount > 0;

    /// <summary>
    /// One board's drawing: the response's <c>dynamic</c> is the list of blocks of steps (<c>List&lt;byte[]&gt;</c>),
    /// <c>dynamic2</c> their step counts (<c>List&lt;int&gt;</c>), as <see cref="Wolf.StepBucket.Merge"/> takes them.
    /// </summary>
    /// <param name="retry">Asks up to three times.</param>
    /// <param name="synced">For a board that is still being drawn.</param>
    public Task<Wolf.Response> DownloadPlayerBucket(string key, bool retry, bool synced) =>
        Download([synced ? "binary_sync" : "binary", ID, key], retry, ByteArrayToByteArrayList);

    /// <summary>Every drawing of the room: as for one board, but as dictionaries by the board's key.</summary>
    public Task<Wolf.Response> DownloadPlayerBucketAll(string? room, bool retry) =>
        Download(["binary_all", room ?? ID], retry, ByteArrayToByteArrayDictionary);

    /// <summary>The drawings of one round and chain.</summary>
    public Task<Wolf.Response> DownloadPlayerBucketAll(int round, int group, string? room, bool retry) =>
        Download(["binary_all", room ?? ID, $"{round}", $"{group}"], retry, ByteArrayToByteArrayDictionary);

    /// <summary>Whether the server has the room: OK, ROOM_NOT_FOUND, or SERVER_ERROR when nobody knows.</summary>
    /// <param name="empty">Asks as the voice rooms do.</param>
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
        LogError($"Room {id}: {response.Error ?? response.Text}");
        return Wolf.ResponseCode.SERVER_ERROR;
    }

    /// <summary>Splits a board's drawing into blocks of steps.</summary>
    /// <exception cref="InvalidDataException">It is no drawing.</exception>
    public static (List<int> Counts, List<byte[]> Blocks) ByteArrayToByteArrayList(byte[] bytes)
    {
        List<int> counts = [];
        List<byte[]> blocks = [];
        for (var remainingBytes = bytes.AsSpan(); remainingBytes.Length > 0;)
            AddBlock(ref remainingBytes, counts, blocks);
        return (counts, blocks);
    }

    /// <summary>Splits a download of several boards.</summary>
    /// <exception cref="InvalidDataException">It is cut short, or a length is no number.</exception>
    public static (Dictionary<string, List<int>> Counts, Dictionary<string, List<byte[]>> Blocks) ByteArrayToByteArrayDictionary(byte[] bytes)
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
        // The last block may be cut short; that shows when it is unpacked.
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
