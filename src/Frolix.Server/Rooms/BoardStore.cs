using System.Buffers;
using System.Buffers.Binary;
using System.Text;

namespace Frolix.Server.Rooms;

/// <summary>The drawings of a room: per board the buckets of packed steps, in the order in which they were drawn.</summary>
sealed class BoardStore
{
    const int HeaderSize = 12;
    const int StepSize = 18;
    const int MaxBytes = 64 << 20;
    const int MaxKeyLength = 255; // the length travels as two hexadecimal digits

    readonly OrderedDictionary<string, ArrayBufferWriter<byte>> boards = [];
    int storedBytes;

    public object?[] Keys => [.. boards.Keys];

    /// <summary>False when the bytes are no bucket or there is no room left for them.</summary>
    public bool Add(string key, byte[] bucket)
    {
        if (!IsKey(key) || !IsBucket(bucket) || storedBytes + bucket.Length > MaxBytes)
            return false;
        if (!boards.TryGetValue(key, out var board))
            boards[key] = board = new();
        board.Write(bucket);
        storedBytes += bucket.Length;
        return true;
    }

    public void Clear()
    {
        boards.Clear();
        storedBytes = 0;
    }

    // What has been written stays as it is, so nothing needs to be copied for those who read it later.

    /// <summary>One board's buckets one after another; empty when nothing was drawn.</summary>
    public ReadOnlyMemory<byte>[] Board(string key) => boards.TryGetValue(key, out var board) ? [board.WrittenMemory] : [];

    /// <summary>Several boards, each as key length, key, byte count (lengths in hexadecimal digits) and buckets.</summary>
    public ReadOnlyMemory<byte>[] ByKey(string prefix)
    {
        List<ReadOnlyMemory<byte>> parts = [];
        foreach (var (key, board) in boards.Where(board => board.Key.StartsWith(prefix, StringComparison.Ordinal)))
        {
            parts.Add(Encoding.ASCII.GetBytes($"{key.Length:x2}{key}{board.WrittenCount:x8}"));
            parts.Add(board.WrittenMemory);
        }
        return [.. parts];
    }

    static bool IsKey(string key) => key.Length is > 0 and <= MaxKeyLength && key.All(c => c is > ' ' and < '\x7f');

    static bool IsBucket(byte[] bytes) =>
        bytes.Length >= HeaderSize
        && BinaryPrimitives.ReadInt32LittleEndian(bytes) is >= 0 and var steps
        && bytes.Length == HeaderSize + (long)steps * StepSize;
}
