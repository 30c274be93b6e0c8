using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A short message that disappears automatically, for example "Copied". An animal of the crew says it.</summary>
public sealed class Toast : Widget, ICaptioned
{
    const float FaceSize = 72, Padding = 16, WidthWithoutText = FaceSize + 5.5f * Padding, MinTextWidth = 500;

    /// <summary>
    /// The speed at which a visible toast moves to the title of a new screen.
    /// The remaining distance decreases exponentially at this rate per second.
    /// </summary>
    const float FollowSpeed = 14;

    readonly Avatar face;
    readonly double shownTime;
    float showProgress, coveredWidth, titleWidth, titleLeft;
    double elapsed;

    /// <summary>How far the toast still is from its place over the header's title.</summary>
    Vector2 remainingShift;

    /// <summary>
    /// The header that the toast covers, the area of its title, and the scene's width. Used to detect changes.
    /// </summary>
    (TopBar, (float, float, float), float) coveredTitle;

    Toast(AvatarLook speaker, double shownTime)
    {
        this.shownTime = shownTime;
        Name = nameof(Toast);
        Anchor = Anchor.Top;
        Y = -Theme.ContentTop + 16;
        Bleed = new Edges(10, 30, 10, Theme.PanelLedgeHeight);
        FadesAsOne = true;
        Touchable = true;
        Tapped = () => elapsed = double.PositiveInfinity;

        Add(face = new Avatar(FaceSize) { Look = speaker, Anchor = Anchor.Left, X = Padding });
        var availableWidth = Platform.Current.Scene.Width - FaceSize - 8 * Padding;
        Add(Label = new Label
        {
            FontSize = Theme.Lead, Heavy = true, Align = TextAlign.Left,
            MaxLines = availableWidth < 1000 ? 3 : 2, MaxWidth = Math.Min(1000, availableWidth),
        });
        Add(new WhenShown(StartAnimating));
    }

    public Label Label { get; }

    /// <summary>Shows a player's picture instead of an animal, because the message is about them.</summary>
    public PlayerFace Player
    {
        set
        {
            face.Look = value.Look;
            face.Photo = value.Photo;
        }
    }

    /// <summary>Hides the toast early when this returns true, because the message no longer matters.</summary>
    public Func<bool>? HideWhen { get; set; }

    public static bool IsShown => Platform.Current.Scene.Root.Children.Any(o => o is Toast);

    /// <summary>
    /// Sets the toast's place over the header's title, because it would cover players or a drawing further down.
    /// Limits its width, so that it doesn't cover the buttons beside the title.
    /// </summary>
    void CoverTitleOf(TopBar top)
    {
        var (left, end, maxEnd) = top.TitleArea;
        var corner = ToWorld(new Vector2(-Size.X, Size.Y) / 2);
        // In a narrow window, the header is scaled down.
        Zoom = top.ToWorld(Vector2.UnitX).X - top.ToWorld(Vector2.Zero).X;
        titleLeft = left - Padding * Zoom;
        titleWidth = (end - left) / Zoom + 2 * Padding;
        if (showProgress < 1)
            coveredWidth = titleWidth;
        else
            remainingShift = corner - new Vector2(titleLeft, Scene.Height / 2 - 8 * Zoom);
        Label.MaxWidth = Math.Max(MinTextWidth, (maxEnd - left) / Zoom - WidthWithoutText);
        Label.MaxLines = Label.MaxWidth < 700 ? 3 : 2;
        Anchor = Anchor.TopLeft;
    }

    /// <summary>Moves the toast towards its place over the title.</summary>
    void Follow(float seconds)
    {
        var remaining = MathF.Exp(-FollowSpeed * seconds);
        remainingShift = remainingShift.Length() < 1 ? Vector2.Zero : remainingShift * remaining;
        coveredWidth = Math.Abs(coveredWidth - titleWidth) < 1
            ? titleWidth
            : titleWidth + (coveredWidth - titleWidth) * remaining;
        Relayout();

        // Scaling moves the edges towards the middle.
        var shrinkage = MeasureContent() * (1 - Zoom) / 2;
        X = titleLeft + Scene!.Width / 2 - shrinkage.X;
        Y = shrinkage.Y - 8 * Zoom;
    }

    /// <summary>Shows a text of the text table above everything else. Replaces the previous toast.</summary>
    /// <returns>The toast, for example to set its player.</returns>
    public static Toast Show(string key, params object?[] arguments) => ShowText(new Label(key) { Arguments = arguments }.Text);

    /// <summary>Shows a text that isn't in the text table.</summary>
    public static Toast ShowText(string text)
    {
        var scene = Platform.Current.Scene;
        foreach (var previous in scene.Root.Children.OfType<Toast>().ToArray())
            previous.Destroy();

        // A Chinese character counts as four letters, because it takes longer to read.
        var toast = new Toast(Peeker.ChooseLook(scene), 1.6 + .05 * text.Sum(c => c < 0x2E80 ? 1 : 4));
        toast.Label.Text = text;
        toast.Alpha = 0;
        scene.Root.Add(toast);
        return toast;
    }

    protected override Vector2 MeasureContent()
    {
        var text = Label.Measure();
        return new Vector2(Math.Max(coveredWidth, FaceSize + text.X + 4.5f * Padding), Math.Max(FaceSize, text.Y) + 2 * Padding);
    }

    protected override void ArrangeChildren()
    {
        base.ArrangeChildren();
        var text = Label.Measure();
        PlaceChild(Label, new Vector2(FaceSize + 2 * Padding + (text.X - Size.X) / 2, 0), text);
    }

    protected override bool Animate(float seconds)
    {
        var isBlocked = ToastBlocker.IsAnyShown;
        // The screen below can change, and the new header may have more buttons.
        if (!isBlocked && Scene!.Root.ActiveTree().OfType<TopBar>().LastOrDefault() is { } top)
        {
            var title = (top, top.TitleArea, Scene.Width);
            if (coveredTitle != title)
            {
                coveredTitle = title;
                CoverTitleOf(top);
                Follow(seconds);
            }
            else if (remainingShift != Vector2.Zero || coveredWidth != titleWidth)
            {
                Follow(seconds);
            }
        }

        elapsed += isBlocked ? 0 : seconds;
        var isOver = elapsed > shownTime || HideWhen?.Invoke() == true;
        var isHiding = isBlocked || isOver;
        showProgress = isHiding
            ? Math.Max(0, showProgress - seconds / Motion.SceneOut)
            : Math.Min(1, showProgress + seconds / Motion.Scene);
        Alpha = Math.Min(1, showProgress * 3);
        var riseProgress = isHiding ? showProgress : Ease.Pop(showProgress);
        Shift = remainingShift + new Vector2(0, 60 * (1 - riseProgress));

        if (!isOver || showProgress > 0)
            return true;
        Destroy();
        return false;
    }

    protected override void Draw(Painter p)
    {
        p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.PanelLedgeHeight, Theme.PanelLedgeColour);
        p.Box(0, 0, Size.X, Size.Y, Theme.PanelRadius, Theme.Ink);
    }
}
