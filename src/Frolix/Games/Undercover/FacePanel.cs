using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>
/// A panel with a large picture of one player.
/// To choose a player at random, it runs through the faces of all candidates.
/// </summary>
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

    /// <param name="delay">Seconds until the animation begins.</param>
    /// <param name="onDone">Called when the animation has stopped at the chosen player.</param>
    protected void AnimateChoice(PlayerFace chosen, IReadOnlyList<PlayerFace> candidates, float delay, Action onDone)
    {
        Platform.Current.Scene.Sequences.Kill(this);
        // The sequence begins in the next frame. Until then, the panel would show the last chosen player.
        if (delay == 0)
            Show(candidates[0]);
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
