using System.Buffers;
using System.Buffers.Binary;
using System.Net;
using System.Text;
using Frolix.Server.Guests;

namespace Frolix.Server.Rooms;

/// <summary>
/// The drawings of a room. Each board has its buckets of packed steps, in the order in which they were drawn.
/// </summary>
sealed class BoardStore(MemoryBudget budget)
{
    /// <summary>
    /// The first value of a drawing's journal entry. Other entries start with their <see cref="RecordKind"/>.
    /// </summary>
    public const long JournalMark = -1;

    const int HeaderSize = 12;
    const int StepSize = 18;
    const int MaxMemory = 32 << 20;
    const int BoardMemory = 400, MemberMemory = 400;
    const int MaxJournalEntrySize = 1 << 20; // larger entries would need larger buffers
    const int MaxKeyLength = 255; // ReadAll writes the length with two hexadecimal digits

    sealed class Board
    {
        public readonly ArrayBufferWriter<byte> Steps = new();

        /// <summary>How many bytes of this board are already in the journal.</summary>
        public int Written;
    }

    readonly OrderedDictionary<string, Board> boards = [];
    readonly HashSet<string> changedBoards = [];

    /// <summary>
    /// How many bytes each member has drawn, including the memory for new members and boards.
    /// Journals don't contain these numbers, so they start at 0 after a restart.
    /// </summary>
    readonly Dictionary<string, long> bytesByMember = [];
    readonly Dictionary<IPAddress, long> bytesByAddress = [];
    bool wasCleared;

    public long MemorySize { get; private set; }

    public bool HasChanged => wasCleared || changedBoards.Count > 0;

    public object?[] Keys => [.. boards.Keys];

    /// <summary>
    /// Adds a bucket to a board. False if it isn't valid or if there is too little memory.
    /// The drawings of one member can take at most half as much memory as is left, so that the others can always draw.
    /// </summary>
    /// <param name="guestAddress">
    /// The member's address. Null if the room was hosted from this address.
    /// The drawings of all members at the same address can't take more memory than is left,
    /// because one person may return under many names.
    /// </param>
    public bool Add(string member, string key, byte[] bucket, IPAddress? guestAddress = null)
    {
        if (!IsKey(key) || !IsBucket(bucket))
            return false;

        var board = boards.GetValueOrDefault(key);
        var isNew = !bytesByMember.TryGetValue(member, out var memberBytes);
        var size = bucket.Length + (isNew ? MemberMemory : 0) + (board == null ? BoardMemory + 256 : 0);
        var addedCapacity = board != null && bucket.Length > board.Steps.FreeCapacity ? board.Steps.Capacity : 0;

        // A board that grows doubles its buffer.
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

    // Written bytes never change, so the readers need no copies.

    /// <summary>The buckets of one board, one after another. Empty if nothing was drawn.</summary>
    public ReadOnlyMemory<byte>[] Read(string key) => boards.TryGetValue(key, out var board) ? [board.Steps.WrittenMemory] : [];

    /// <summary>
    /// Several boards, each as the key's length, the key, the number of bytes, and the buckets.
    /// The two numbers are hexadecimal digits.
    /// </summary>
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
    /// The steps since the last call, or all steps. Each entry has <see cref="JournalMark"/>,
    /// the board's key and the steps. An entry with an empty key clears all boards.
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

        // The steps can come from several buckets. They were checked when they arrived.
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
