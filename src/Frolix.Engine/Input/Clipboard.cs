using SkiaSharp;

namespace Frolix.Engine;

/// <summary>What is copied and pasted. The window puts the system's in place; without one, each app has its own.</summary>
public interface IClipboard
{
    /// <summary>Empty when something else than text was copied.</summary>
    string Text { get; set; }

    /// <summary>Copies a picture, which other apps can paste.</summary>
    void SetImage(SKImage image);
}

sealed class OwnClipboard : IClipboard
{
    public string Text { get; set; } = "";

    public void SetImage(SKImage image) => Text = "";
}
