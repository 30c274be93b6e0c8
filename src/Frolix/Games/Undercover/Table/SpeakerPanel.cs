using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>Shows who speaks first in this round.</summary>
sealed class SpeakerPanel : FacePanel
{
    readonly Chip firstSpeakerChip = new(ChipKind.Now, "Cover_Playing_first", "speak", Theme.H3);

    public SpeakerPanel() : base(512) =>
        Add(new Column { Anchor = Anchor.Fill, Gap = Theme.Gap2, Children = [Picture, PlayerName, firstSpeakerChip] });

    /// <inheritdoc cref="FacePanel.AnimateChoice"/>
    public void ShowSpeaker(PlayerFace speaker, IReadOnlyList<PlayerFace> candidates, float delay)
    {
        firstSpeakerChip.Alpha = 0;
        AnimateChoice(speaker, candidates, delay, () =>
        {
            firstSpeakerChip.Alpha = 1;
            Tween.Pop(firstSpeakerChip).Play();
        });
    }
}
