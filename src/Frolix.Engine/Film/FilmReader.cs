namespace Frolix.Engine;

/// <summary>Shows the films that <see cref="FilmWriter"/> has made, picture by picture. No other film can be read.</summary>
public sealed class FilmReader : IDisposable
{
    readonly Mp4Reader file;
    readonly H264Reader pictures;
    int next;

    /// <exception cref="NotSupportedException">The film was made by something else.</exception>
    /// <exception cref="InvalidDataException">It is damaged.</exception>
    public FilmReader(string path)
    {
        file = new Mp4Reader(path);
        try
        {
            pictures = new H264Reader(file.Sequence, file.Parameters);
        }
        catch
        {
            file.Dispose();
            throw;
        }
    }

    public int Width => pictures.Width;

    public int Height => pictures.Height;

    /// <summary>How many pictures there are.</summary>
    public int Count => file.Pictures.Count;

    /// <summary>When the next picture is shown; null at the end.</summary>
    public TimeSpan? NextTime => next < Count ? file.Pictures[next].Time : null;

    /// <summary>Makes the picture that is shown at a time the next one.</summary>
    public void Seek(TimeSpan time)
    {
        var wanted = Math.Max(0, file.Pictures.FindLastIndex(picture => picture.Time <= time));
        var key = wanted;
        while (key > 0 && !file.Pictures[key].IsKey)
            key--;

        if (next > wanted || next < key)
            next = key;
        while (next < wanted)
            Read([]);
    }

    /// <summary>Reads the next picture.</summary>
    /// <param name="pixels">Rows from the top, four bytes a pixel: red, green, blue, alpha. Empty to pass over it.</param>
    /// <returns>False at the end.</returns>
    public bool Read(Span<byte> pixels)
    {
        if (next == Count)
            return false;
        pictures.Read(file.Read(next++));
        if (!pixels.IsEmpty)
            pictures.CopyTo(pixels);
        return true;
    }

    public void Dispose()
    {
        pictures.Dispose();
        file.Dispose();
    }
}
