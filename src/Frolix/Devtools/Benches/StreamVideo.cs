using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Devtools.Benches;

/// <summary>Plays a film that the app has made, without its sound. It shows the first frame until it is tapped.</summary>
sealed class StreamVideo : Widget
{
    readonly Texture image = new() { Anchor = Anchor.Fill, Radius = Theme.FieldRadius };
    readonly IconButton playIcon = new("play", ButtonKind.Primary, 110) { Active = false };
    FilmReader? film;
    byte[] pixels = [];
    double startedAt;

    public StreamVideo()
    {
        Touchable = true;
        Tapped = playIcon.Tapped = PlayPause;
        Add(image);
        Add(playIcon);
        Add(new FilmCloser(this));
    }

    /// <exception cref="Exception">The file isn't a film that the app can play.</exception>
    public void Open(string path)
    {
        Close();
        film = new FilmReader(path);
        pixels = new byte[film.Width * film.Height * 4];
        ShowNextFrame();
        playIcon.Active = true;
    }

    public void Close()
    {
        film?.Dispose();
        film = null;
        image.Image?.Dispose();
        image.Image = null;
        playIcon.Active = false;
    }

    public void PlayPause()
    {
        if (film == null)
            return;
        playIcon.Active = !playIcon.Active;
        if (playIcon.Active)
            return;

        if (film.NextTime == null)
            film.Seek(TimeSpan.Zero);
        startedAt = Clocks.UnscaledTime - film.NextTime!.Value.TotalSeconds;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        if (film == null || playIcon.Active)
            return false;
        while (film.NextTime is { } time && time.TotalSeconds <= Clocks.UnscaledTime - startedAt)
            ShowNextFrame();
        playIcon.Active = film.NextTime == null;
        return !playIcon.Active;
    }

    void ShowNextFrame()
    {
        if (!film!.Read(pixels))
            return;
        var last = image.Image;
        var format = new SKImageInfo(film.Width, film.Height, SKColorType.Rgba8888, SKAlphaType.Opaque);
        image.Image = SKImage.FromPixelCopy(format, pixels);
        last?.Dispose();
    }

    protected override void Draw(Painter p) => p.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, Theme.Ink);

    sealed class FilmCloser(StreamVideo video) : Component
    {
        protected override void OnDestroy() => video.Close();
    }
}
