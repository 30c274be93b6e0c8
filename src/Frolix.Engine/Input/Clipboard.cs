namespace Frolix.Engine;

/// <summary>The text that is copied and pasted. The window puts the system's in place; without one, each app has its own.</summary>
public interface IClipboard
{
    /// <summary>Empty when something else than text was copied.</summary>
    string Text { get; set; }
}

sealed class OwnClipboard : IClipboard
{
    public string Text { get; set; } = "";
}
