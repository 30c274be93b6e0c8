using System.Buffers;
using System.Buffers.Binary;
using System.IO.Pipelines;

namespace Frolix.Server.Web;

/// <summary>
/// What a WebSocket stands on: it reads what the web server has received, and writes to the socket. It never gives more than the rest of
/// one frame, so that whatever comes after it can be waited for at the input.
/// </summary>
sealed class Line(PipeReader input, Stream output) : Stream
{
    const int LongestHead = 10;

    /// <summary>More than anybody may send; nonsense is left to the WebSocket.</summary>
    const long MostLeft = 1L << 40;

    /// <summary>What is still to be read of the frame.</summary>
    long left;

    public override bool CanRead => true;

    public override bool CanSeek => false;

    public override bool CanWrite => true;

    public override long Length => throw new NotSupportedException();

    public override long Position { get => throw new NotSupportedException(); set => throw new NotSupportedException(); }

    public override ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken cancel = default) =>
        input.TryRead(out var read) && Take(read, buffer.Span) is { } count ? new(count) : WaitAsync(buffer, cancel);

    public override ValueTask WriteAsync(ReadOnlyMemory<byte> buffer, CancellationToken cancel = default) => output.WriteAsync(buffer, cancel);

    public override void Flush()
    {
    }

    public override Task FlushAsync(CancellationToken cancel) => Task.CompletedTask;

    public override int Read(byte[] buffer, int offset, int count) => throw new NotSupportedException();

    public override void Write(byte[] buffer, int offset, int count) => throw new NotSupportedException();

    public override long Seek(long offset, SeekOrigin origin) => throw new NotSupportedException();

    public override void SetLength(long value) => throw new NotSupportedException();

    /// <summary>The WebSocket gives up, and still waits for what it reads.</summary>
    protected override void Dispose(bool disposing) => input.CancelPendingRead();

    async ValueTask<int> WaitAsync(Memory<byte> buffer, CancellationToken cancel)
    {
        while (true)
            if (Take(await input.ReadAsync(cancel).ConfigureAwait(false), buffer.Span) is { } count)
                return count;
    }

    /// <summary>How much was read, 0 at the end; null when more must come first.</summary>
    int? Take(ReadResult read, Span<byte> into)
    {
        var came = read.Buffer;
        if (left == 0)
            left = FrameLength(came);
        if (left == 0 || came.IsEmpty)
        {
            input.AdvanceTo(came.Start, came.End);
            return read.IsCompleted || read.IsCanceled ? 0 : null;
        }
        var count = (int)Math.Min(Math.Min(left, came.Length), into.Length);
        came.Slice(0, count).CopyTo(into);
        left -= count;
        input.AdvanceTo(came.GetPosition(count));
        return count;
    }

    /// <summary>Of the frame that begins there, with its head; 0 when that isn't there yet.</summary>
    static long FrameLength(ReadOnlySequence<byte> came)
    {
        Span<byte> head = stackalloc byte[LongestHead];
        came = came.Slice(0, Math.Min(came.Length, LongestHead));
        came.CopyTo(head);
        var code = head[1] & 127;
        var size = code switch { 126 => 4, 127 => LongestHead, _ => 2 };
        if (came.Length < size)
            return 0;
        var payload = code switch
        {
            126 => BinaryPrimitives.ReadUInt16BigEndian(head[2..]),
            127 => (long)Math.Min(BinaryPrimitives.ReadUInt64BigEndian(head[2..]), MostLeft),
            _ => code,
        };
        return size + (head[1] > 127 ? 4 : 0) + payload;
    }
}
