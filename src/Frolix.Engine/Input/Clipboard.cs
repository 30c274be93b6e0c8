using SkiaSharp;

namespace Frolix.Engine;

/// <summary>The clipboard. With a window it is the system's, otherwise each app has a separate one.</summary>
public interface IClipboard
{
    /// <summary>The copied text. Empty if something else was copied.</summary>
    string Text { get; set; }

    /// <summary>Copies a picture, so that other apps can paste it.</summary>
    void SetImage(SKImage image);
}

sealed class OwnClipboard : IClipboard
{
    public string Text { get; set; } = "";

    public void SetImage(SKImage image) => Text = "";
}
