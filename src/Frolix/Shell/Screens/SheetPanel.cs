using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>A sheet of paper with a title, above a dimmed screen. The button in the corner and the back key close it.</summary>
sealed class SheetPanel : Panel, ICaptioned
{
    public const float SidePadding = 56;

    readonly PaperPanel sheet;

    public SheetPanel(string key, float width, float height)
    {
        Touchable = true;
        Add(new Box { Anchor = Anchor.Fill, Colour = Theme.Dimmer });
        Add(sheet = new PaperPanel
        {
            Width = width, Height = height,
            Radius = Theme.DialogRadius, Ledge = 12, LedgeColour = Theme.PaperLedge, Padding = new(SidePadding, 44),
            Children =
            [
                Label = new Label(key)
                {
                    Anchor = Anchor.TopLeft,
                    FontSize = Theme.H2, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left,
                },
                CloseButton = new IconButton("close", ButtonKind.Soft, takesBackKey: true)
                {
                    Anchor = Anchor.TopRight, Y = -4, X = 12
                },
            ],
        });
        CloseButton.Btn.SetCallback(IgnoreSecondTap);
    }

    /// <summary>
    /// Ignores a second tap, because it would press the screen below.
    /// The close button still gets it: in the settings, this button first closes the feedback form.
    /// After the back key, all taps count, because the mouse may already rest on the next button.
    /// </summary>
    void IgnoreSecondTap()
    {
        if (!Platform.Current.Input.BackPressed)
            Platform.Current.Input.IgnoreRepeatedTap(except: CloseButton);
    }

    /// <summary>Makes the sheet smaller in narrow windows.</summary>
    protected override void ArrangeChildren()
    {
        sheet.Zoom = Math.Min(1, (Size.X - Theme.ScreenMargin) / sheet.Width);
        base.ArrangeChildren();
    }

    public float SheetHeight
    {
        set => sheet.Height = value;
    }

    public Label Label { get; }

    public IconButton CloseButton { get; }

    /// <summary>The widgets in the sheet, below the title.</summary>
    public IReadOnlyList<SceneObject> Content
    {
        get => sheet.Children;
        init
        {
            foreach (var widget in value)
                sheet.Add(widget);
        }
    }
}
