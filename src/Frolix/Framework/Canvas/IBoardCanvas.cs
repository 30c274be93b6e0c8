namespace Frolix.Framework;

/// <summary>The members of a canvas that a shared board needs.</summary>
public interface IBoardCanvas
{
    /// <summary>Raised when the player has drawn a segment or undone a stroke.</summary>
    event Action<Drawable.Step>? OnStep;

    /// <summary>Whether the player can draw.</summary>
    bool Enabled { get; set; }

    /// <summary>Whether the player's input is ignored, for example while earlier steps are being downloaded.</summary>
    bool locked { get; set; }

    /// <summary>Clears the canvas and its steps.</summary>
    void ResetCanvas();

    /// <param name="skipUndo">Doesn't draw strokes that are undone later in the same steps.</param>
    void ReplaySteps(IReadOnlyList<Drawable.Step> steps, bool skipUndo);

    void NewStroke();

    void UndoLastStroke();

    /// <summary>Channels from 0 to 1.</summary>
    void SetPenColour(float r, float g, float b, float a);

    /// <summary>The radius in pixels.</summary>
    void SetPenWidth(int width);
}
