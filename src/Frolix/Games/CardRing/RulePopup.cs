using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.CardRing;

/// <summary>Shows a rule over the whole table, with a picture at the left. A tap anywhere closes it.</summary>
sealed class RulePopup : ScreenButton
{
    const float PictureX = -650, TextLeft = -370, TextWidth = 1330;

    /// <summary>The space for the texts above and below the middle if the cup is shown.</summary>
    const float SpaceAboveMiddle = 610, SpaceBelowMiddle = 240;

    readonly Widget picture;
    readonly Column texts;
    readonly Label lbl_name, lbl_desc, lbl_next;
    readonly Confetti confetti;
    readonly KingsCup cup = new() { X = 800, Y = -410, Zoom = 1.5f, Active = false };
    Vector2 startShift;
    float showProgress, startZoom, remainingDelay;

    public RulePopup(Widget picture) : base(takesBackKey: true)
    {
        Anchor = Anchor.Fill;
        Active = false;
        this.picture = picture;

        Add(confetti = new Confetti());
        Add(texts = new Column
        {
            X = TextLeft + TextWidth / 2, Width = TextWidth, Gap = Theme.PanelGap, Align = 0,
            Children =
            [
                lbl_name = new Label
                {
                    FontSize = Theme.Mega, Heavy = true,
                    Align = TextAlign.Left, MaxLines = 2, LineHeight = 1.15f,
                    Width = TextWidth, AllowsTruncation = true,
                },
                lbl_desc = new Label
                {
                    FontSize = 68,
                    Align = TextAlign.Left, MaxLines = 7, LineHeight = 1.4f,
                    Width = TextWidth, AllowsTruncation = true,
                },
            ],
        });
        Add(lbl_next = new Label("Fire_Playing_next")
        {
            FontSize = Theme.Lead, Colour = Theme.WhiteText2,
            Anchor = Anchor.Bottom, Y = 96,
        });
        Add(cup);
        Add(picture);
        picture.X = PictureX;
    }

    /// <summary>Shows a rule. Its picture flies in from a position in the scene.</summary>
    /// <param name="delay">
    /// Seconds before the rule appears. Until then, the players can see the table, but not touch it.
    /// </param>
    /// <param name="kings">How many kings are in the cup that is shown with the rule. Null for no cup.</param>
    /// <param name="celebrates">Whether the rule belongs to the last king. The cup then fills up.</param>
    public void Show(
        string name, string desc,
        Vector2 startPosition, float pictureZoom,
        float delay = 0, int? kings = null, bool celebrates = false)
    {
        lbl_name.Text = name;
        lbl_desc.Text = desc;
        Active = true;
        GenericMenuViewComponent.FindScreen(this)?.IgnoreTaps(delay + 1);
        Scene!.Layout();

        // A long rule would run into the cup, so it gets smaller.
        texts.Zoom = kings == null ? 1 : Math.Min(1, (SpaceAboveMiddle + SpaceBelowMiddle) / texts.Size.Y);
        texts.Y = kings == null ? 0 : Math.Max(0, texts.Zoom * texts.Size.Y / 2 - SpaceBelowMiddle);

        startShift = FromWorld(startPosition) - new Vector2(PictureX, 0);
        startZoom = pictureZoom;
        showProgress = 0;
        remainingDelay = delay;
        ApplyShowProgress();
        StartAnimating();

        cup.Active = kings != null;
        cup.Fill((kings ?? 0) - (celebrates ? 1 : 0), atOnce: true);
        if (!celebrates)
            return;
        _ = new Sequence(this, unscaled: true)
            .Wait(delay + Motion.Move).Call(confetti.Burst)
            .Wait(Motion.Scene - Motion.Move).Call(() => cup.Fill(kings ?? 0));
    }

    public void Hide()
    {
        confetti.Stop();
        Active = false;
    }

    protected override bool Animate(float seconds)
    {
        remainingDelay -= seconds;
        if (remainingDelay > 0)
            return true;
        showProgress = Math.Min(1, showProgress + seconds / .5f);
        ApplyShowProgress();
        return showProgress < 1;
    }

    void ApplyShowProgress()
    {
        Redraw();
        var progress = Ease.Out(showProgress);
        picture.Visible = remainingDelay <= 0;
        picture.Shift = startShift * (1 - progress);
        picture.Zoom = startZoom + (1 - startZoom) * Ease.Pop(showProgress);

        // The texts appear when the picture has flown past them.
        lbl_name.Alpha = lbl_desc.Alpha = Math.Clamp(showProgress * 4 - 2, 0, 1);
        cup.Visible = remainingDelay <= 0;
        cup.Shift = new Vector2(700 * (1 - Ease.Pop(showProgress)), 0);
        lbl_next.Alpha = Math.Clamp(showProgress * 4 - 3, 0, 1);
        lbl_name.Shift = lbl_desc.Shift = new Vector2(70 * (1 - progress), 0);
    }

    protected override void Draw(Painter p) =>
        p.Box(0, 0, Size.X, Size.Y, 0, Colours.Fade(Theme.HueOf(this).Deep, .96f * Math.Min(1, showProgress * 2.5f)));
}

/// <summary>A card's face, large enough to be read by the whole table.</summary>
sealed class LargeCard : Widget
{
    public const float CardZoom = 3.3f;

    FireCardData data = new(1, 0);

    public LargeCard()
    {
        Width = CardPlace.Width * CardZoom;
        Height = CardPlace.Height * CardZoom;
        Bleed = new Edges(8, 8, 8, 20);
    }

    public FireCardData Data
    {
        set => SetAndRedraw(ref data, value);
    }

    protected override void Draw(Painter p) => FireFace.DrawFace(p, data, CardZoom);
}
