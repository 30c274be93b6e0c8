namespace Frolix.Engine;

/// <summary>Shows the films that <see cref="FilmWriter"/> has made, picture by picture. No other film can be read.</summary>
public sealed class FilmReader : IDisposable
{
    readonly Mp4Reader file;
    readonly H264Reader decoder;
    int nextFrame;

    /// <exception cref="NotSupportedException">The film was made by something else.</exception>
    /// <exception cref="InvalidDataException">It is damaged.</exception>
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

    /// <summary>How many pictures there are.</summary>
    public int FrameCount => file.Frames.Count;

    /// <summary>When the next picture is shown; null at the end.</summary>
    public TimeSpan? NextTime => nextFrame < FrameCount ? file.Frames[nextFrame].Time : null;

    /// <summary>Makes the picture that is shown at a time the next one.</summary>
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

    /// <summary>Reads the next picture.</summary>
    /// <param name="pixels">Rows from the top, four bytes a pixel: red, green, blue, alpha. Empty to pass over it.</param>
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
