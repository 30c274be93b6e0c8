using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>A card with a secret. It is face down until its owner turns it over, and the next tap turns it back.</summary>
sealed class WordCard : Pressable, ISurface
{
    readonly Widget face, back;
    CardFlip cardFlip;
    bool isOpen;

    /// <param name="face">The secret. It is inactive while the card is face down.</param>
    /// <param name="hint">The text key for the back of the card.</param>
    public WordCard(Widget face, string hint)
    {
        this.face = face;
        Width = 980;
        Height = 500;
        Sfx = "card_flip";
        Add(back = new Column
        {
            Anchor = Anchor.Centre, Gap = Theme.Gap3,
            Children = [new Icon("eye", 150), new Label(hint) { FontSize = Theme.H3, Heavy = true, MaxWidth = 860 }],
        });
        Add(face);
        Tapped = () => Flip(!isOpen);
        Hide();
    }

    /// <summary>Called when the owner turns the card, with true if the secret will be shown.</summary>
    public Action<bool>? Turned;

    public bool IsPaper => isOpen;

    /// <summary>Turns the card face down at once. Not even the next frame shows the secret.</summary>
    public void Hide()
    {
        Redraw();
        face.Active = false;
        isOpen = false;
        back.Active = true;
        cardFlip = default;
        Scale = Vector2.One;
    }

    /// <summary>Turns the card with an animation, as a tap does.</summary>
    public void Flip(bool open)
    {
        if (cardFlip.IsFlipping || open == this.isOpen)
            return;
        cardFlip.Start();
        // The secret is hidden before the animation begins.
        face.Active = false;
        StartAnimating();
        Turned?.Invoke(open);
    }

    protected override bool Animate(float seconds)
    {
        var moving = base.Animate(seconds);
        if (!cardFlip.IsFlipping)
            return moving;

        if (cardFlip.Step(seconds, Motion.Scene))
        {
            isOpen = !isOpen;
            face.Active = isOpen;
            back.Active = !isOpen;
        }
        Scale = cardFlip.Scale;
        return true;
    }

    protected override void OnAppearanceChanged() => face.Shift = back.Shift = new Vector2(0, -5 * PressProgress);

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        var radius = Theme.DialogRadius;
        var pressDepth = 5 * PressProgress;
        p.Box(0, Theme.PanelLedgeHeight, Size.X, Size.Y, radius, Theme.PanelLedgeColour);
        p.Box(0, pressDepth, Size.X, Size.Y, radius, Theme.Paper);
        if (isOpen)
            p.Frame(24, 24 + pressDepth, Size.X - 48, Size.Y - 48, radius - 20, hue.Tint, 8);
        else
            p.Box(20, 20 + pressDepth, Size.X - 40, Size.Y - 40, radius - 20, Colours.Mix(hue.Field, Theme.White, .1f * HoverProgress));
        DrawFocus(p, radius, Theme.PanelLedgeHeight);
    }
}
