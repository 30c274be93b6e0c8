using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>The stall on the title screen, with the sign above and the crew behind the counter.</summary>
sealed class TitleStage : StagePanel
{
    /// <summary>The position of the light on the background.</summary>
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
/// Paints the title in the background while the window is opening.
/// The painted parts are kept, so that the first frame appears sooner.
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
