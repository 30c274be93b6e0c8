using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Undercover;

/// <summary>
/// Shows the player's own word above the table of cards and above the game.
/// The card flies in, turns over on the way, and returns face down.
/// </summary>
sealed class CoverOnline_GetCardComponent : GenericMenuViewComponent
{
    const float CardWidth = 560;
    const float FirstFlightTime = 1, FlightTime = .5f;

    readonly CoverOnlineCard card_real =
        new() { Anchor = Anchor.Centre, Y = 110, Width = CardWidth, Height = CardWidth * CoverOnlineCard.HeightRatio };

    /// <summary>This text is on the card, where it doesn't cover any players.</summary>
    readonly Label lbl_desc = new()
    {
        FontSize = Theme.Body, Colour = Theme.Ink2, MaxLines = 3,
        Anchor = Anchor.Centre, Y = 110 - CardWidth * CoverOnlineCard.HeightRatio / 2 + 116, Width = CardWidth - 100,
    };

    readonly Button btn_close = new(ButtonKind.Primary, "Cover_GetCard_btn_next", "check", takesBackKey: true)
    {
        Anchor = Anchor.Bottom, Y = 64, Width = 430, Height = 112,
    };
    readonly Box dimmer = new() { Anchor = Anchor.Fill, Colour = Theme.Dimmer, Touchable = true };
    CardLayer go_card_desc = null!;

    /// <summary>
    /// Called when the player taps anywhere to close the card. The caller that opened the card decides where it flies.
    /// </summary>
    public Action? Closed { get; set; }

    public bool IsOpen => go_card_desc.Active;

    protected override bool HasDefaultMotion => false;

    protected override Widget Layout()
    {
        card_real.Tapped = btn_close.Tapped = dimmer.Tapped = Close;
        return new Panel
        {
            Children = [go_card_desc = new CardLayer { Active = false, Children = [dimmer, btn_close, card_real, lbl_desc] }],
        };
    }

    void Close()
    {
        if (user.frame.animations.Count > 0)
            return;
        Closed?.Invoke();
    }

    /// <summary>Hides the card at once.</summary>
    public void Reset()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        card_real.IsOpen = false;
        card_real.Word = "";
        go_card_desc.Active = false;
    }

    /// <summary>Shows a card that was just taken from the table.</summary>
    /// <param name="word">Empty for a blank.</param>
    public void FlipShow(Widget from, string word) => Open(from, word, FirstFlightTime);

    /// <summary>Shows the card again, from the button that keeps it.</summary>
    public void FlipShowFast(Widget from, string word) => Open(from, word, FlightTime);

    void Open(Widget from, string word, float seconds)
    {
        Reset();
        card_real.Word = word;
        lbl_desc.Key = word.Length == 0 ? "CoverOnline_GetCard_blank" : "CoverOnline_GetCard_desc";
        go_card_desc.Active = true;
        // The flight begins in the next frame, so the first pose is set here.
        Object.Scene!.Layout();
        SetPose(from, 0);

        user.frame.AddAnimation("card_flip", seconds);
        new Sequence(this, unscaled: true).Wait(.4 * seconds).Call(() => AudioSet.playSFX("card_flip"));
        new Sequence(this, unscaled: true).Run(seconds, t => SetPose(from, t));
    }

    /// <summary>Lets the card fly back to a widget.</summary>
    public void FlipHide(Widget to, float delay)
    {
        Platform.Current.Scene.Sequences.Kill(this);
        user.frame.AddAnimation("card_flip", delay + FlightTime);
        // The card turns face down on the way, so that no other player can read it.
        new Sequence(this, unscaled: true)
            .Wait(delay)
            .Call(() => AudioSet.playSFX("card_flip"))
            .Run(FlightTime, t => SetPose(to, 1 - t))
            .Call(Reset);
    }

    /// <param name="t">0 at the source, 1 in front of the player.</param>
    void SetPose(Widget source, float t)
    {
        var flightProgress = t * t * (3 - 2 * t);
        var flipProgress = Math.Clamp((t - .3f) / .5f, 0, 1);
        dimmer.Alpha = Math.Min(1, 2 * t);
        lbl_desc.Alpha = btn_close.Alpha = Math.Max(0, 4 * t - 3);
        card_real.Alpha = 1;
        card_real.IsOpen = flipProgress >= .5f;
        card_real.Shift = (1 - flightProgress) * (go_card_desc.FromWorld(source.WorldPosition) - card_real.Position);
        card_real.Rotation = (1 - flightProgress) * source.Rotation;
        var sourceScale = Math.Min(source.Size.X / card_real.Size.X, source.Size.Y / card_real.Size.Y);
        card_real.Scale = (flightProgress + (1 - flightProgress) * sourceScale) * Motion.FlipScale(flipProgress);
    }

    sealed class CardLayer : Panel, IHued
    {
        public Hue Hue => CoverOnline.Online.Hue;
    }
}
