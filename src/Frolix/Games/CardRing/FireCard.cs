using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.CardRing;

/// <summary>A card in the ring. It lies face down until somebody takes it and lets it go.</summary>
sealed class FireCard : Widget
{
    /// <summary>How far it comes out of the ring under the mouse, and from how far it is dealt.</summary>
    const float Raised = 24, DealtFrom = 236;

    /// <summary>Seconds that the deal and the turn take, and how large the turned card is.</summary>
    const float Dealing = .36f, Turning = .42f;

    public const float TurnedZoom = 1.5f;

    /// <summary>A push up to this far does not turn it.</summary>
    const float Slides = 50;

    Glide raise;
    float dealt, heldAngle;
    float turned = -1;
    Vector2 grip;
    long pointer = -1;
    bool isOpen, glides;

    public FireCard(FireCardData data, CardPlace place)
    {
        this.data = data;
        Place = place;
        Width = CardPlace.Width;
        Height = CardPlace.Height;
        Bleed = new Edges(8, 8 + Raised, 8, 14);
        Position = place.Middle;
        Rotation = place.Rotation;
        Touchable = true;
        Visible = false;
    }

    public FireCardData data { get; }

    /// <summary>Where it lies in the ring.</summary>
    public CardPlace Place { get; }

    /// <summary>Whether somebody may take a card now.</summary>
    public required Func<bool> MayTake { get; init; }

    public required Action<FireCard> OnSelected { get; init; }

    public required Action<FireCard> OnDeselect { get; init; }

    public bool IsHeld => pointer >= 0;

    /// <summary>Flies in to its place.</summary>
    public void Deal()
    {
        Visible = true;
        dealt = 0;
        Pose();
        StartAnimating();
    }

    /// <summary>Lies there at once.</summary>
    public void Lie()
    {
        Visible = true;
        dealt = 1;
        Pose();
    }

    void Pose()
    {
        var left = 1 - Ease.Out(dealt);
        Shift = Place.Outwards * DealtFrom * left;
        Rotation = Place.Rotation + 70 * left;
        Alpha = Math.Min(1, dealt * 4);
    }

    /// <summary>Turns face up where it is, upright, so that all can see it.</summary>
    public void Flip()
    {
        turned = 0;
        heldAngle = MathF.IEEERemainder(Rotation, 360);
        StartAnimating();
    }

    /// <summary>A ring that breaks gives it a push outwards, from which it does not come back all the way.</summary>
    public void Jolt(float far)
    {
        // Only those near the gap turn: others are drawn far quicker.
        var spin = JUtils.Random.Next(-1f, 1f) * Math.Max(0, far - Slides) / 3;
        _ = new Sequence(Parent, unscaled: true).Run(.9, t =>
        {
            var pushed = .35f * Ease.Out(t) + MathF.Exp(-4 * t) * MathF.Sin(t * 3 * MathF.PI) * (1 - t);
            Shift = Place.Outwards * far * pushed;
            Rotation = Place.Rotation + spin * pushed;
            glides = t < 1;
        });
    }

    protected override bool Animate(float seconds)
    {
        var moving = raise.Step(seconds, Motion.Quick, Motion.Quick);
        Redraw();

        if (dealt < 1)
        {
            dealt = Math.Min(1, dealt + seconds / Dealing);
            Pose();
            moving |= dealt < 1;
        }

        if (turned is >= 0 and < 1)
        {
            turned = Math.Min(1, turned + seconds / Turning);
            isOpen = turned > .35f;
            Scale = Motion.Turn(turned, .35f) * (1 + (TurnedZoom - 1) * Ease.Out(turned));
            Rotation = heldAngle * (1 - Ease.Out(turned));
            moving |= turned < 1;
        }
        return moving;
    }

    // ---- in the hand

    protected override void OnHover(bool over)
    {
        raise.To = over && !IsHeld && MayTake() ? 1 : 0;
        StartAnimating();
    }

    /// <summary>It is taken at once: nothing else could be meant.</summary>
    protected override void OnPress(bool down)
    {
        if (down && !IsHeld && MayTake())
            _ = Platform.Current.Input.BeginDrag(this);
    }

    protected override void OnDragStart(DragStep step)
    {
        pointer = step.Pointer;
        OnSelected(this);
        Parent!.Add(this);
        grip = Position - Parent.FromWorld(step.Position);
        raise.To = 0;
        StartAnimating();
    }

    protected override void OnDrag(DragStep step)
    {
        if (step.Pointer == pointer)
            Position = Parent!.FromWorld(step.Position) + grip;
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
        if (isOpen)
        {
            p.Box(-3, 2, Size.X + 6, Size.Y + 6, CardPlace.Corner, Colours.Fade(Theme.Shade, .3f));
            FireFace.Draw(p, data);
            return;
        }

        if (!IsHeld && raise.Eased <= 0 && Rotation == Place.Rotation)
        {
            FireFace.DrawLying(p, Rotation, glides);
            return;
        }

        p.Canvas.Translate(0, -Raised * raise.Eased);
        if (IsHeld)
            p.Box(-2, 6, Size.X + 4, Size.Y + 6, CardPlace.Corner, Colours.Fade(Theme.Shade, .35f));
        FireFace.DrawBack(p);
    }
}
