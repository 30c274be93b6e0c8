using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>Who begins this round.</summary>
sealed class SpeakerPanel : FacePanel
{
    readonly Chip first = new(ChipKind.Now, "Cover_Playing_first", "speak", Theme.H3);

    public SpeakerPanel() : base(512) =>
        Add(new Column { Anchor = Anchor.Fill, Gap = Theme.Gap2, Children = [Picture, PlayerName, first] });

    /// <inheritdoc cref="FacePanel.Draw"/>
    public void Draw(PlayerFace chosen, IReadOnlyList<PlayerFace> among, float delay)
    {
        first.Alpha = 0;
        Draw(chosen, among, delay, () =>
        {
            first.Alpha = 1;
            Tween.Pop(first).Play();
        });
    }
}
