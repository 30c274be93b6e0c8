using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>
/// A card on the table, face down and with a random rotation. It gets larger under the pointer. A tap takes it.
/// </summary>
public sealed class WolfJobCard : Pressable
{
    /// <summary>How far a card flies when it is dealt, and when another player takes it.</summary>
    const float DealDistance = 900, RemoveDistance = 1100;

    /// <param name="id">The card's index on the table.</param>
    /// <param name="angle">Degrees.</param>
    public WolfJobCard(int id, float angle)
    {
        this.id = id;
        Name = $"card {id + 1}";
        Rotation = angle;
        Silent = true;
        Add(card = new CardAnimation { Anchor = Anchor.Fill });
        card.Card.IsFaceDown = card.Card.Visible = true;

        // Each card flies in the direction of its upper edge. The rotations differ, so the cards fly to and from all sides.
        var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
        var up = new Vector2(-sin, cos);
        this.Tweens["Rotate"] =
        [
            Tween.Toss(this, up * DealDistance),
            Tween.Rotate(this, angle - 90, angle, Motion.Scene),
            Tween.Fade(this, 0, 1, Motion.Tap),
        ];
        this.Tweens["Remove"] =
        [
            Tween.Shift(this, default, up * RemoveDistance, Motion.Show, ease: Ease.In),
            Tween.Fade(this, 1, 0, Motion.Quick, Motion.Show - Motion.Quick),
        ];
    }

    public int id { get; }

    public CardAnimation card { get; }

    protected override void OnAppearanceChanged() => card.Zoom = 1 + .08f * HoverProgress - .05f * PressProgress;

    protected override void Draw(Painter p) => DrawFocus(p, Size.X * .09f);

    /// <summary>The card flies away, because another player has taken it.</summary>
    public void Remove()
    {
        Enabled = false;
        this.Tweens.Play("Remove", true, () => Active = false);
    }
}
