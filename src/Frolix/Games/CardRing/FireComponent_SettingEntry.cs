using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.CardRing;

/// <summary>A rule in the editor: its card, its name and its description.</summary>
sealed class FireComponent_SettingEntry : Widget, ITabGroup
{
    public const float RowHeight = 188;

    const float TextLeft = 158, NameHeight = 66, DescHeight = 104;

    readonly InputField input_name, input_desc;
    readonly Label lbl_name, lbl_desc, lbl_when;
    bool b_default;

    public FireComponent_SettingEntry(int number)
    {
        Number = number;
        Anchor = Anchor.Fill;
        Add(lbl_when = new Label { FontSize = Theme.MinFontSize, Colour = Theme.Ink2, MaxLines = 2, LineHeight = 1.1f });
        if (number > FireRule.King)
            lbl_when.Key = number == FireRule.LastKing ? "Fire_Settings_last_king" : "Fire_Settings_broken_ring";

        Add(lbl_name = new Label
        {
            FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink,
            Align = TextAlign.Left, AllowsTruncation = true,
        });
        Add(lbl_desc = new Label
        {
            FontSize = Theme.Small + 2, Colour = Theme.Ink2,
            Align = TextAlign.Left, MaxLines = 3, LineHeight = 1.25f, AllowsTruncation = true,
        });
        Add(input_name = new InputField("Fire_Settings_name_hint") { FontSize = Theme.Body, MaxLength = 40 });
        Add(input_desc = new InputField("Fire_Settings_desc_hint")
        {
            FontSize = Theme.Small, VisibleLines = 2, MaxLength = 160,
            Padding = new Edges(28, 10),
        });
    }

    /// <summary>The rule's number, as in <see cref="FireRule"/>.</summary>
    public int Number { get; }

    public void Init(Action<string> onName, Action<string> onDesc, Action onFocus)
    {
        input_name.Changed = onName;
        input_desc.Changed = onDesc;
        input_name.FocusChanged = input_desc.FocusChanged = focused =>
        {
            if (focused)
                onFocus();
        };
    }

    public void InitRule(string name, string desc, bool isDefault)
    {
        b_default = isDefault;
        lbl_name.Text = input_name.Text = name;
        lbl_desc.Text = input_desc.Text = desc;
        lbl_name.Active = lbl_desc.Active = isDefault;
        input_name.Active = input_desc.Active = !isDefault;
        Redraw();
    }

    protected override void ArrangeChildren()
    {
        var width = Size.X - TextLeft - 20;
        var x = (TextLeft - 20) / 2;
        var top = Size.Y / 2;
        PlaceChild(lbl_when, new Vector2(TextLeft / 2 - Size.X / 2, -Size.Y / 2 + 34), new Vector2(TextLeft - 16, 56));
        PlaceChild(lbl_name, new Vector2(x, top - 44), new Vector2(width, 52));
        var descHeight = MeasureChild(lbl_desc, width).Y;
        PlaceChild(lbl_desc, new Vector2(x, top - 78 - descHeight / 2), new Vector2(width, descHeight));
        PlaceChild(input_name, new Vector2(x, top - 4 - NameHeight / 2), new Vector2(width, NameHeight));
        PlaceChild(input_desc, new Vector2(x, top - 78 - DescHeight / 2), new Vector2(width, DescHeight));
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        if (b_default)
            p.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, Theme.PaperStripe);

        float w = 84, h = 112;
        var x = (TextLeft - w) / 2;
        var y = Number > FireRule.King ? 12 : (Size.Y - h) / 2;
        p.Box(x - 2, y - 2, w + 4, h + 6, 14, Theme.PaperLedge);
        p.Box(x, y, w, h, 12, Theme.White);

        if (Number == FireRule.BrokenRing)
        {
            p.Icon("warning", x + w / 2, y + h / 2, 58, Theme.Red);
        }
        else if (Number == FireRule.LastKing)
        {
            p.Icon("crown", x + w / 2, y + 30, 44, Theme.YolkDeep);
            p.Text("K", x + w / 2, y + 74, 54, hue.Field, TextAlign.Centre, heavy: true);
        }
        else
        {
            p.Text(FireFace.RankText(Number), x + w / 2, y + h / 2, 60, hue.Field, TextAlign.Centre, heavy: true);
        }
    }
}
