using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>Who begins this round. The draw runs over the faces of everybody who is still in.</summary>
sealed class SpeakerPanel : PaperPanel
{
    readonly Avatar picture = new(512) { Radius = Theme.PanelRadius };
    readonly Label name = new() { FontSize = Theme.H1, Heavy = true, Colour = Theme.Ink, Anchor = Anchor.FillMiddle };
    readonly Chip first = new(ChipKind.Now, "Cover_Playing_first", "speak", Theme.H3);

    public SpeakerPanel() => Add(new Column { Anchor = Anchor.Fill, Gap = Theme.Gap2, Children = [picture, name, first] });

    /// <param name="delay">Seconds until the draw begins.</param>
    public void Draw(CoverGame.Player chosen, IReadOnlyList<CoverGame.Player> among, float delay)
    {
        Platform.Current.Scene.Sequences.Kill(this);
        first.Alpha = 0;
        var passed = -1;
        _ = new Sequence(this, unscaled: true).Wait(delay).Run(Motion.Show + Motion.Scene, t =>
        {
            var at = (int)(Ease.Out(t) * 14);
            if (at != passed)
                Show(among[(passed = at) % among.Count]);
        }).Call(() =>
        {
            Show(chosen);
            first.Alpha = 1;
            Tween.Pop(picture, .85f).Play();
            Tween.Pop(first).Play();
        });
    }

    void Show(CoverGame.Player player)
    {
        picture.Wear(player);
        name.Text = player.s_name;
    }
}
