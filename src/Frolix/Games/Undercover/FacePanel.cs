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
        MayBeCut = true,
    };

    protected void Show(PlayerFace player)
    {
        Picture.Wear(player);
        PlayerName.Text = player.Name;
    }

    /// <param name="delay">Seconds until the draw begins.</param>
    /// <param name="then">Runs when it has stopped at the chosen one.</param>
    protected void Draw(PlayerFace chosen, IReadOnlyList<PlayerFace> among, float delay, Action then)
    {
        Platform.Current.Scene.Sequences.Kill(this);
        var passed = -1;
        _ = new Sequence(this, unscaled: true)
            .Wait(delay)
            .Run(Motion.Show + Motion.Scene, t =>
            {
                var at = (int)(Ease.Out(t) * 14);
                if (at == passed)
                    return;
                passed = at;
                Show(among[at % among.Count]);
            })
            .Call(() =>
            {
                Show(chosen);
                Tween.Pop(Picture, .85f).Play();
                then();
            });
    }
}
