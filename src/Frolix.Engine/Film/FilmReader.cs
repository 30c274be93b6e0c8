namespace Frolix.Engine;

/// <summary>Reads the films of <see cref="FilmWriter"/> frame by frame. It can't read other films.</summary>
public sealed class FilmReader : IDisposable
{
    readonly Mp4Reader file;
    readonly H264Reader decoder;
    int nextFrame;

    /// <exception cref="NotSupportedException">Another program wrote the film.</exception>
    /// <exception cref="InvalidDataException">The film is damaged.</exception>
    public FilmReader(string path)
    {
        file = new Mp4Reader(path);
        try
        {
            decoder = new H264Reader(file.SequenceParameters, file.PictureParameters);
        }
        catch
        {
            file.Dispose();
            throw;
        }
    }

    public int Width => decoder.Width;

    public int Height => decoder.Height;

    public int FrameCount => file.Frames.Count;

    /// <summary>The time of the next frame. Null at the end.</summary>
    public TimeSpan? NextTime => nextFrame < FrameCount ? file.Frames[nextFrame].Time : null;

    /// <summary>Makes the frame at this time the next one to read.</summary>
    public void Seek(TimeSpan time)
    {
        var targetFrame = Math.Max(0, file.Frames.FindLastIndex(frame => frame.Time <= time));
        var keyFrame = targetFrame;
        while (keyFrame > 0 && !file.Frames[keyFrame].IsKey)
            keyFrame--;

        if (nextFrame > targetFrame || nextFrame < keyFrame)
            nextFrame = keyFrame;
        while (nextFrame < targetFrame)
            Read([]);
    }

    /// <summary>Reads the next frame.</summary>
    /// <param name="pixels">
    /// Receives the rows from top to bottom, with four bytes per pixel: red, green, blue, alpha.
    /// Empty to skip the frame.
    /// </param>
    /// <returns>False at the end.</returns>
    public bool Read(Span<byte> pixels)
    {
        if (nextFrame == FrameCount)
            return false;
        decoder.Read(file.Read(nextFrame++));
        if (!pixels.IsEmpty)
            decoder.CopyTo(pixels);
        return true;
    }

    public void Dispose()
    {
        decoder.Dispose();
        file.Dispose();
    }
}
