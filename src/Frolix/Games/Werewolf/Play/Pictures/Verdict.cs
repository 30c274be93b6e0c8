/*
 * Stacks a face above a name tag and lets a role sign pop up over the lower right of the face once
 * the widget is shown.
 */
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>A player's face, with the role or side that the player on this device has just learnt.</summary>
sealed class Verdict : Widget
{
    const float FaceSize = 230, SignSize = 120;
    readonly PlayerTag tag;
    readonly SeatFace face;
    readonly Sprite sign;

    public Verdict(PlayerFace player, Wolf.JobID job)
    {
        Height = FaceSize + 90;
        Anchor = Anchor.FillMiddle;
        Add(face = new SeatFace(player, FaceSize));
        Add(sign = new Sprite("marker/" + RolePictures.NameOf(job)) { Width = SignSize, Height = SignSize });
        Add(tag = new PlayerTag(player, Theme.H3));
        // Hidden until the tween runs, so the face is seen before the role.
        sign.Zoom = 0;
        Add(new WhenShown(() => Tween.Pop(sign, 0, Motion.Show, .35f).Play()));
    }

    protected override void ArrangeChildren()
    {
        // Positions are relative to the middle, with y upwards. The face reaches 45 + 115 = 160,
        // the top edge, which leaves the lowest 90 for the tag.
        PlaceChild(face, new Vector2(0, 45), new Vector2(FaceSize));
        PlaceChild(sign, new Vector2(FaceSize / 2 - 6, 45 - FaceSize / 2 + 24), new Vector2(SignSize));
        PlaceChild(tag, new Vector2(0, -FaceSize / 2 - 10), tag.Measure());
    }
}
