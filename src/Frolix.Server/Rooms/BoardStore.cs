using System.Buffers;
using System.Buffers.Binary;
using System.Net;
using System.Text;
using Frolix.Server.Guests;

namespace Frolix.Server.Rooms;

/// <summary>The drawings of a room: per board the buckets of packed steps, in the order in which they were drawn.</summary>
sealed class BoardStore(MemoryBudget budget)
{
    /// <summary>Stands in a journal where other records have their shelf.</summary>
    public const long JournalMark = -1;

    const int HeaderSize = 12;
    const int StepSize = 18;
    const int MaxMemory = 32 << 20;
    const int BoardMemory = 400, MemberMemory = 400;
    const int MaxJournalEntrySize = 1 << 20; // in a journal, for each part is a buffer
    const int MaxKeyLength = 255; // the length travels as two hexadecimal digits

    sealed class Board
    {
        public readonly ArrayBufferWriter<byte> Steps = new();

        /// <summary>So much stands in the journal.</summary>
        public int Written;
    }

    readonly OrderedDictionary<string, Board> boards = [];
    readonly HashSet<string> changedBoards = [];

    /// <summary>
    /// How many bytes each member has drawn, and everybody at an address, with what a new board takes.
    /// A journal doesn't tell, so after the server's start everybody begins anew.
    /// </summary>
    readonly Dictionary<string, long> bytesByMember = [];
    readonly Dictionary<IPAddress, long> bytesByAddress = [];
    bool wasCleared;

    public long MemorySize { get; private set; }

    public bool HasChanged => wasCleared || changedBoards.Count > 0;

    public object?[] Keys => [.. boards.Keys];

    /// <summary>
    /// False when the bytes are no bucket or there is no room left for them. Nobody may have drawn more than half of what
    /// is left, so one member alone never keeps the others from drawing, not even on the same board.
    /// </summary>
    /// <param name="guestAddress">
    /// The address of a member who isn't where the room was hosted.
    /// Everybody there may not have drawn more than all that is left: somebody may come again and again under new names.
    /// </param>
    public bool Add(string member, string key, byte[] bucket, IPAddress? guestAddress = null)
    {
        if (!IsKey(key) || !IsBucket(bucket))
            return false;

        var board = boards.GetValueOrDefault(key);
        var isNew = !bytesByMember.TryGetValue(member, out var memberBytes);
        var size = bucket.Length + (isNew ? MemberMemory : 0) + (board == null ? BoardMemory + 256 : 0);
        var addedCapacity = board != null && bucket.Length > board.Steps.FreeCapacity ? board.Steps.Capacity : 0;

        // A board that grows is as large as before and half as large again for a moment.
        var peakMemory = MemorySize + addedCapacity + size;
        var addressBytes = guestAddress == null ? 0 : bytesByAddress.GetValueOrDefault(guestAddress) + size;
        if (memberBytes + size > (MaxMemory - peakMemory) / 2 || addressBytes > MaxMemory - peakMemory)
            return false;
        if (budget.Available < addedCapacity + size && peakMemory > RoomRecords.ReservedMemory)
            return false;

        var memoryBefore = board?.Steps.Capacity ?? -BoardMemory;
        if (board == null)
            boards[key] = board = new();
        board.Steps.Write(bucket);
        changedBoards.Add(key);
        bytesByMember[member] = memberBytes + size;
        if (guestAddress != null)
            bytesByAddress[guestAddress] = addressBytes;
        TakeMemory(board.Steps.Capacity - memoryBefore + (isNew ? MemberMemory : 0));
        return true;
    }

    public void Clear()
    {
        boards.Clear();
        bytesByMember.Clear();
        bytesByAddress.Clear();
        changedBoards.Clear();
        wasCleared = true;
        TakeMemory(-MemorySize);
    }

    // What has been written stays as it is, so nothing needs to be copied for those who read it later.

    /// <summary>One board's buckets one after another; empty when nothing was drawn.</summary>
    public ReadOnlyMemory<byte>[] Read(string key) => boards.TryGetValue(key, out var board) ? [board.Steps.WrittenMemory] : [];

    /// <summary>Several boards, each as key length, key, byte count (lengths in hexadecimal digits) and buckets.</summary>
    public ReadOnlyMemory<byte>[] ReadAll(string prefix)
    {
        List<ReadOnlyMemory<byte>> parts = [];
        foreach (var (key, board) in boards.Where(board => board.Key.StartsWith(prefix, StringComparison.Ordinal)))
        {
            parts.Add(Encoding.ASCII.GetBytes($"{key.Length:x2}{key}{board.Steps.WrittenCount:x8}"));
            parts.Add(board.Steps.WrittenMemory);
        }
        return [.. parts];
    }

    /// <summary>
    /// What was drawn since the last time, or all of it: lists of the mark, the board's key and the steps.
    /// Without a key, everything before it is gone.
    /// </summary>
    public List<object?[]> TakeChanges(bool all)
    {
        List<object?[]> taken = wasCleared && !all ? [[JournalMark, "", null]] : [];
        foreach (var key in all ? [.. boards.Keys] : changedBoards.ToArray())
        {
            var board = boards[key];
            var steps = board.Steps.WrittenMemory;
            for (var from = all ? 0 : board.Written; from < steps.Length; from += MaxJournalEntrySize)
                taken.Add([JournalMark, key, steps[from..Math.Min(from + MaxJournalEntrySize, steps.Length)]]);
            board.Written = steps.Length;
        }

        wasCleared = false;
        changedBoards.Clear();
        return taken;
    }

    public void Apply(string key, byte[]? steps)
    {
        if (steps == null)
        {
            Clear();
            return;
        }

        // Several buckets at once: they were looked at when they came.
        if (!boards.TryGetValue(key, out var board))
            boards[key] = board = new();
        var memoryBefore = board.Written == 0 ? -BoardMemory : board.Steps.Capacity;
        board.Steps.Write(steps);
        board.Written = board.Steps.WrittenCount;
        TakeMemory(board.Steps.Capacity - memoryBefore);
    }

    void TakeMemory(long more)
    {
        MemorySize += more;
        budget.Take(more);
    }

    static bool IsKey(string key) => key.Length is > 0 and <= MaxKeyLength && key.All(c => c is > ' ' and < '\x7f');

    static bool IsBucket(byte[] bytes) =>
        bytes.Length >= HeaderSize
        && BinaryPrimitives.ReadInt32LittleEndian(bytes) is >= 0 and var steps
        && bytes.Length == HeaderSize + (long)steps * StepSize;
}
