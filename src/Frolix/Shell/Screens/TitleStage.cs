using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>The title's stall: the sign above, the crew behind the counter.</summary>
sealed class TitleStage : StagePanel
{
    /// <summary>The light on the ground.</summary>
    public static readonly Vector2 GlowPosition = new(0, 560);

    public TitleStage(params IReadOnlyList<SceneObject> onCounter)
    {
        Glow = GlowPosition;
        MinWidth = Theme.MinStageWidth;
        ContentPanel.Add(Crew);
        Counter = new Counter(880, isThick: true) { Children = onCounter };
        Add(Sign);
    }

    public TitleCrew Crew { get; } = new();

    public TitleSign Sign { get; } = new();
}

/// <summary>
/// Paints the title where nobody sees it, while the window is still opening.
/// What it is painted of is kept, and the window has its first picture sooner.
/// </summary>
sealed class TitlePrerenderer : IApp
{
    /// <param name="width">The window's size in pixels.</param>
    public static void Begin(int width, int height) => Task.Run(() =>
    {
        using var stage = new Stage(new TitlePrerenderer(), null, width, height);
        stage.Picture().Dispose();
    });

    void IApp.Start(StartOptions options)
    {
        Platform.Current.FindText = key => key;
        Platform.Current.Scene.Root.Add(new TitleStage());
    }
}
