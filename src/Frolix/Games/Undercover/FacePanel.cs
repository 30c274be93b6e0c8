using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>A large picture of whom it is about now. A draw runs over the faces of everybody who could have been it.</summary>
class FacePanel : PaperPanel
{
    protected FacePanel(float size) => Picture = new Avatar(size) { Radius = Theme.PanelRadius };

    protected Avatar Picture { get; }

    protected Label PlayerName { get; } = new()
    {
        FontSize = Theme.H1, Heavy = true, Colour = Theme.Ink,
        Anchor = Anchor.FillMiddle,
        AllowsTruncation = true,
    };

    protected void Show(PlayerFace player)
    {
        Picture.ShowFace(player);
        PlayerName.Text = player.Name;
    }

    /// <param name="delay">Seconds until the draw begins.</param>
    /// <param name="onDone">Runs when it has stopped at the chosen one.</param>
    protected void AnimateChoice(PlayerFace chosen, IReadOnlyList<PlayerFace> candidates, float delay, Action onDone)
    {
        Platform.Current.Scene.Sequences.Kill(this);
        var lastIndex = -1;
        _ = new Sequence(this, unscaled: true)
            .Wait(delay)
            .Run(Motion.Show + Motion.Scene, t =>
            {
                var index = (int)(Ease.Out(t) * 14);
                if (index == lastIndex)
                    return;
                lastIndex = index;
                Show(candidates[index % candidates.Count]);
            })
            .Call(() =>
            {
                Show(chosen);
                Tween.Pop(Picture, .85f).Play();
                onDone();
            });
    }
}
