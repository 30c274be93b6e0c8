namespace Frolix.Framework;

/// <summary>What a shared board needs of the canvas that shows it.</summary>
public interface IBoardCanvas
{
    /// <summary>The player has drawn a segment or undone a stroke.</summary>
    event Action<Drawable.Step>? OnStep;

    /// <summary>Takes the player's input.</summary>
    bool Enabled { get; set; }

    /// <summary>Ignores it for the moment.</summary>
    bool locked { get; set; }

    /// <summary>Blank, without steps.</summary>
    void ResetCanvas();

    /// <param name="skipUndo">Leaves out strokes that are undone later in the same steps, instead of drawing and undoing them.</param>
    void ReplaySteps(IReadOnlyList<Drawable.Step> steps, bool skipUndo);

    /// <summary>What is drawn next is a stroke of its own.</summary>
    void NewStroke();

    void UndoLastStroke();

    /// <summary>0 to 1 a channel.</summary>
    void SetPenColour(float r, float g, float b, float a);

    /// <summary>The radius in pixels.</summary>
    void SetPenWidth(int width);
}
