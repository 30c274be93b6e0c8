using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Tools;

/// <summary>A row in the wheel's list: number, name and remove button, and optionally a slider for its chance.</summary>
sealed class WheelComponent_Entry : Widget
{
    const float Gap = 16, NameFontSize = 32, NameHeight = 103;

    readonly TextField input_name;
    readonly IconButton btn_remove;
    readonly WheelSlider sld_weight;
    readonly Label lbl_index, lbl_share;
    SKColor main, sub;

    public WheelComponent_Entry()
    {
        Anchor = Anchor.Fill;
        Add(lbl_index = new Label { FontSize = 40, Heavy = true });
        Add(input_name = new InputField("Wheel_item_hint")
        {
            FontSize = NameFontSize, VisibleLines = 2,
            EnterSubmits = true, MaxLength = 60,
        });
        Add(btn_remove = new IconButton("close", ButtonKind.Paper, 60));
        Add(sld_weight = new WheelSlider());
        Add(lbl_share = new Label { FontSize = Theme.Lead, Heavy = true, Align = TextAlign.Right });
    }

    /// <summary>Fills the row.</summary>
    /// <param name="isSuggested">Whether the name is the app's suggestion.</param>
    public void Init(string name, bool isSuggested, float slider, bool b_showPortion)
    {
        input_name.Text = name;
        input_name.Suggestion = isSuggested ? name : "";
        sld_weight.Value = slider;
        ShowPortion(b_showPortion);
    }

    /// <summary>Connects the row to its entry.</summary>
    /// <param name="onRemove">Null if the entry can't be removed.</param>
    public void InitCallbacks(Action<string> onName, Action? onRemove, Action<float> onWeight, Action onFocus)
    {
        input_name.Changed = text =>
        {
            onName(text);
            Relayout();
        };
        input_name.FocusChanged = focused =>
        {
            if (focused)
                onFocus();
        };
        btn_remove.Tapped = onRemove;
        btn_remove.Enabled = onRemove != null;
        sld_weight.Changed = onWeight;
    }

    public void ShowPortion(bool b) => sld_weight.Active = lbl_share.Active = b;

    /// <param name="fraction">The entry's fraction of the wheel, from 0 to 1.</param>
    public void SetColours(int number, SKColor main, SKColor sub, float fraction)
    {
        Redraw();
        this.main = main;
        this.sub = sub;
        sld_weight.FillColour = sld_weight.KnobColour = lbl_index.Colour = lbl_share.Colour = sub;
        sld_weight.RingColour = main;
        lbl_index.Text = number.ToString(CultureInfo.InvariantCulture);
        // No entry is impossible or certain, unless it is the only one.
        lbl_share.Text = fraction < .005f ? "<1%"
            : fraction is >= .995f and < 1 ? ">99%"
            : string.Create(CultureInfo.InvariantCulture, $"{fraction * 100:0}%");
    }

    /// <summary>Focuses the name and selects its text.</summary>
    public void Select()
    {
        input_name.Focus();
        input_name.SelectAll();
    }

    protected override void ArrangeChildren()
    {
        var top = Size.Y / 2 - 14;
        var nameWidth = Size.X - 92 - 96;
        var middle = top - NameHeight / 2;
        PlaceChild(lbl_index, new Vector2(-Size.X / 2 + 48, middle), new Vector2(64, 64));

        // A name of one line is centred vertically in its field.
        var line = NameFontSize * TextLayout.LineHeight;
        var lines = Fonts.MeasureWidth(input_name.Text, NameFontSize) > nameWidth - 44 ? 2 : 1;
        input_name.Padding = new Edges(22, (NameHeight - lines * line) / 2, 18, 0);
        PlaceChild(input_name, new Vector2((92 - 96) / 2f, middle), new Vector2(nameWidth, NameHeight));
        PlaceChild(btn_remove, new Vector2(Size.X / 2 - 48, middle), new Vector2(64));

        if (!sld_weight.Active)
            return;
        var sliderY = middle - NameHeight / 2 - 28;
        PlaceChild(sld_weight, new Vector2(-52, sliderY), new Vector2(Size.X - 150, 48));
        PlaceChild(lbl_share, new Vector2(Size.X / 2 - 66, sliderY), new Vector2(96, 48));
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 0, Size.X, Size.Y - Gap, 28, main);
        p.Dot(48, 14 + NameHeight / 2, 32, Colours.Fade(sub, .2f));
    }

    /// <summary>A slider that ignores touches beside its knob. They scroll the list.</summary>
    sealed class WheelSlider : Slider
    {
        bool ignoresTouch;

        public WheelSlider()
        {
            KnobSize = 44;
            Bleed = new Edges(9);
        }

        public SKColor RingColour { get; set; }

        protected override void OnPress(bool down)
        {
            if (down)
            {
                var fromLeft = FromWorld(Platform.Current.Input.Pointer).X + Size.X / 2;
                ignoresTouch = MathF.Abs(fromLeft - KnobSize / 2 - ValueFraction * (Size.X - KnobSize)) > KnobSize;
            }
            if (!ignoresTouch)
                base.OnPress(down);
        }

        protected override void OnTap()
        {
            if (!ignoresTouch)
                base.OnTap();
        }

        protected override void DrawTrack(Painter painter, float knob)
        {
            var y = Size.Y / 2 - 7;
            painter.Box(KnobSize / 2 - 7, y, Size.X - KnobSize + 14, 14, 7, Colours.Fade(Theme.Shade, .28f));
            painter.Box(KnobSize / 2 - 7, y, knob - KnobSize / 2 + 14, 14, 7, FillColour);
        }

        protected override void DrawKnob(Painter painter, float x)
        {
            painter.Dot(x, Size.Y / 2 + 4, KnobSize / 2, Colours.Fade(Theme.Shade, .3f));
            painter.Dot(x, Size.Y / 2, KnobSize / 2, KnobColour);
            painter.Dot(x, Size.Y / 2, IsHeld ? 13 : 9, RingColour);
            if (this.ShowsFocus)
                painter.Ring(x, Size.Y / 2, KnobSize / 2 + 6, KnobColour, 5);
        }
    }
}
