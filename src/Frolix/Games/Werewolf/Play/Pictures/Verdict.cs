using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>Somebody's face with what has been learnt about them.</summary>
sealed class Verdict : Widget
{
    const float Face = 230, Sign = 120;
    readonly PlayerTag tag;
    readonly SeatFace face;
    readonly Sprite sign;

    public Verdict(PlayerFace player, Wolf.JobID job)
    {
        Height = Face + 90;
        Anchor = Anchor.FillMiddle;
        Add(face = new SeatFace(player, Face));
        Add(sign = new Sprite("marker/" + RolePictures.Face(job)) { Width = Sign, Height = Sign });
        Add(tag = new PlayerTag(player, Theme.H3));
        Add(new WhenShown(() => Tween.Pop(sign, 0, Motion.Show, .35f).Play()));
    }

    protected override void ArrangeChildren()
    {
        PlaceChild(face, new Vector2(0, 45), new Vector2(Face));
        PlaceChild(sign, new Vector2(Face / 2 - 6, 45 - Face / 2 + 24), new Vector2(Sign));
        PlaceChild(tag, new Vector2(0, -Face / 2 - 10), tag.Measure());
    }
}
