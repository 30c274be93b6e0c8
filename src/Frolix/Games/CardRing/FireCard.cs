using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.CardRing;

/// <summary>A card in the ring. It lies face down until a player picks it up and releases it.</summary>
sealed class FireCard : Widget
{
    /// <summary>How far the card rises under the mouse, and from how far away it is dealt.</summary>
    const float HoverRise = 24, DealDistance = 236;

    /// <summary>Seconds.</summary>
    const float DealTime = .36f, FlipTime = .42f;

    public const float FlippedZoom = 1.5f;

    /// <summary>A card that is pushed outwards farther than this also spins.</summary>
    const float MaxPushWithoutSpin = 50;

    AnimatedValue riseProgress;
    float dealProgress, rotationBeforeFlip;
    float flipProgress = -1;
    Vector2 grabOffset;
    long pointer = -1;
    bool isFaceUp, isGliding;

    public FireCard(FireCardData data, CardPlace place)
    {
        this.data = data;
        Place = place;
        Width = CardPlace.Width;
        Height = CardPlace.Height;
        Bleed = new Edges(8, 8 + HoverRise, 8, 14);
        Position = place.Middle;
        Rotation = place.Rotation;
        Touchable = true;
        Visible = false;
    }

    public FireCardData data { get; }

    public CardPlace Place { get; }

    /// <summary>Whether a player can pick up a card now.</summary>
    public required Func<bool> CanTake { get; init; }

    public required Action<FireCard> OnSelected { get; init; }

    public required Action<FireCard> OnDeselect { get; init; }

    public bool IsHeld => pointer >= 0;

    /// <summary>Lets the card fly to its place.</summary>
    public void Deal()
    {
        Visible = true;
        dealProgress = 0;
        ApplyDealProgress();
        StartAnimating();
    }

    /// <summary>Shows the card in its place without a flight.</summary>
    public void ShowInPlace()
    {
        Visible = true;
        dealProgress = 1;
        ApplyDealProgress();
    }

    void ApplyDealProgress()
    {
        var remaining = 1 - Ease.Out(dealProgress);
        Shift = Place.Outwards * DealDistance * remaining;
        Rotation = Place.Rotation + 70 * remaining;
        Alpha = Math.Min(1, dealProgress * 4);
    }

    /// <summary>Flips the card where it is, and turns it upright for all players to read.</summary>
    public void Flip()
    {
        flipProgress = 0;
        rotationBeforeFlip = MathF.IEEERemainder(Rotation, 360);
        StartAnimating();
    }

    /// <summary>Pushes the card outwards when the ring breaks. The card swings back, but not all the way.</summary>
    public void PushOutwards(float distance)
    {
        // Only cards near the gap spin. The others can be drawn from a cached picture, which is much faster.
        var spin = JUtils.Random.Next(-1f, 1f) * Math.Max(0, distance - MaxPushWithoutSpin) / 3;
        _ = new Sequence(Parent, unscaled: true).Run(.9, t =>
        {
            var pushed = .35f * Ease.Out(t) + MathF.Exp(-4 * t) * MathF.Sin(t * 3 * MathF.PI) * (1 - t);
            Shift = Place.Outwards * distance * pushed;
            Rotation = Place.Rotation + spin * pushed;
            isGliding = t < 1;
        });
    }

    protected override bool Animate(float seconds)
    {
        var moving = riseProgress.Step(seconds, Motion.Quick, Motion.Quick);
        Redraw();

        if (dealProgress < 1)
        {
            dealProgress = Math.Min(1, dealProgress + seconds / DealTime);
            ApplyDealProgress();
            moving |= dealProgress < 1;
        }

        if (flipProgress is >= 0 and < 1)
        {
            flipProgress = Math.Min(1, flipProgress + seconds / FlipTime);
            isFaceUp = flipProgress > .35f;
            Scale = Motion.FlipScale(flipProgress, .35f) * (1 + (FlippedZoom - 1) * Ease.Out(flipProgress));
            Rotation = rotationBeforeFlip * (1 - Ease.Out(flipProgress));
            moving |= flipProgress < 1;
        }
        return moving;
    }

    // ---- dragging

    protected override void OnHover(bool over)
    {
        riseProgress.Target = over && !IsHeld && CanTake() ? 1 : 0;
        StartAnimating();
    }

    /// <summary>The drag begins at once, because a press on a card can't mean anything else.</summary>
    protected override void OnPress(bool down)
    {
        if (down && !IsHeld && CanTake())
            _ = Platform.Current.Input.BeginDrag(this);
    }

    protected override void OnDragStart(DragStep step)
    {
        pointer = step.Pointer;
        OnSelected(this);
        Parent!.Add(this);
        grabOffset = Position - Parent.FromWorld(step.Position);
        riseProgress.Target = 0;
        StartAnimating();
    }

    protected override void OnDrag(DragStep step)
    {
        if (step.Pointer == pointer)
            Position = Parent!.FromWorld(step.Position) + grabOffset;
    }

    protected override void OnDragEnd(DragStep step)
    {
        if (step.Pointer != pointer)
            return;
        OnDrag(step);
        LetGo();
    }

    public void LetGo()
    {
        pointer = -1;
        OnDeselect(this);
    }

    protected override void Draw(Painter p)
    {
        if (isFaceUp)
        {
            p.Box(-3, 2, Size.X + 6, Size.Y + 6, CardPlace.CornerRadius, Colours.Fade(Theme.Shade, .3f));
            FireFace.DrawFace(p, data);
            return;
        }

        if (!IsHeld && riseProgress.EasedValue <= 0 && Rotation == Place.Rotation)
        {
            FireFace.DrawRotatedBack(p, Rotation, isGliding);
            return;
        }

        p.Canvas.Translate(0, -HoverRise * riseProgress.EasedValue);
        if (IsHeld)
            p.Box(-2, 6, Size.X + 4, Size.Y + 6, CardPlace.CornerRadius, Colours.Fade(Theme.Shade, .35f));
        FireFace.DrawBack(p);
    }
}
