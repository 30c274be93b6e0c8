using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Tools.Calculators;

/// <summary>The rules by which a Big Two game is counted. They can also be changed during the game.</summary>
public sealed class CalcBig2SettingComponent : GenericMenuViewComponent
{
    static readonly string[] RowKeys = ["Calc_Big2_Setting_2x", "Calc_Big2_Setting_3x", "Calc_Big2_Setting_4x"];

    readonly Toggle[] btn_toggle = new Toggle[3];
    readonly SliderBar[] sliders = new SliderBar[3];
    readonly Segments btn_mode = new("Calc_Big2_Setting_mode_place", "Calc_Big2_Setting_mode_single")
    {
        Anchor = Anchor.FillTop, Height = 96, Y = -84,
    };
    readonly Label lbl_info = new()
    {
        Anchor = Anchor.FillTop, Height = 250, Y = -200,
        FontSize = Theme.Small + 2, LineHeight = 1.35f, Colour = Theme.Ink2, MaxLines = 0,
    };
    readonly InputField in_mul = new()
    {
        Anchor = Anchor.FillBottom, Y = 56,
        FontSize = Theme.H3, Align = TextAlign.Centre,
        MaxLength = 8, IgnoresInputMethod = true, Filter = Amounts.AmountCharactersOnly,
    };
    readonly Label lbl_recount = CreateRecountNote();
    NumberScale parent_num = null!;
    Button btn_next = null!;

    /// <summary>The ID of the sheet that is edited. Empty for a new game.</summary>
    string id = "";

    public int mode { get; private set; }

    /// <summary>The money for each point.</summary>
    public float f_mul { get; private set; }

    internal Big2Multipliers Multipliers { get; } = new();

    protected override Widget Layout()
    {
        btn_mode.Changed = UpdateModes;
        var rows = new Column { Anchor = Anchor.FillBottom, Gap = 0, Y = -4 };
        for (var i = 0; i < 3; i++)
            rows.Add(CreateRow(i));

        return new StagePanel(Theme.Game("score"))
        {
            Top = new TopBar("Calc_Big2_Setting_title") { BackButton = { Type = nameof(UIBtn.Back), Active = true } },
            Counter = new Counter
            {
                Children =
                [
                    lbl_recount,
                    btn_next = new PrimaryButton("Calc_Big2_Setting_next", "next")
                    {
                        Name = "btn_next",
                        Anchor = Anchor.Right, Width = 430, Height = 112,
                        Tapped = Next,
                    },
                ],
            },
            Content =
            [
                new PaperPanel
                {
                    Anchor = Anchor.FillLeft, Width = 760,
                    Children =
                    [
                        CreateTitle("Calc_Big2_Setting_mode"),
                        btn_mode,
                        lbl_info,
                        new Label("Calc_Big2_Setting_ratio")
                        {
                            Anchor = Anchor.FillBottom, Y = 158,
                            FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink,
                        },
                        in_mul,
                        new Label("Calc_Big2_Setting_ratio_desc")
                        {
                            Anchor = Anchor.FillBottom,
                            FontSize = Theme.Small, Colour = Theme.Ink2,
                        },
                    ],
                },
                new PaperPanel
                {
                    Anchor = Anchor.Fill, Margin = new(760 + Theme.PanelGap, 0, 0, 0),
                    Children =
                    [
                        CreateTitle("Calc_Big2_Setting_mul"),
                        new Label("Calc_Big2_Setting_mul_desc")
                        {
                            Anchor = Anchor.FillTop, Y = -72,
                            FontSize = Theme.Small + 2, Colour = Theme.Ink2,
                        },
                        parent_num = new NumberScale(hasBands: true)
                        {
                            Anchor = Anchor.FillTop, Y = -152, Margin = new(RowTextWidth, 0, 0, 0),
                            StrengthOf = StrengthOf, GetBands = Bands,
                        },
                        rows,
                    ],
                },
            ],
        };
    }

    /// <summary>The width of a row's switch and name, to the left of the slider.</summary>
    const float RowTextWidth = 360;

    /// <summary>The note that an existing sheet is counted again. The settings of mahjong have it too.</summary>
    internal static Label CreateRecountNote() => new("Calc_Setting_recount")
    {
        Anchor = Anchor.Left, Width = 1400,
        FontSize = Theme.Lead, Align = TextAlign.Left, MaxLines = 2,
    };

    static Label CreateTitle(string key) =>
        new(key) { Anchor = Anchor.FillTop, FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink };

    Panel CreateRow(int i) => new()
    {
        Anchor = Anchor.FillMiddle, Height = 124,
        Children =
        [
            new SettingRow(RowKeys[i])
            {
                Anchor = Anchor.Left, Width = RowTextWidth - 40,
                Control = btn_toggle[i] = new Toggle { Changed = _ => Toggle(i) },
                HasLine = false,
            },
            sliders[i] = new SliderBar
            {
                Anchor = Anchor.FillMiddle, Margin = new(RowTextWidth, 0, 0, 0),
                MinValue = 1, MaxValue = CalcData_Big2_Entry.MaxCards, Step = 1,
                Changed = value => SetThreshold(i, (int)value),
            },
        ],
    };

    int StrengthOf(int cards)
    {
        for (var i = 2; i >= 0; i--)
            if (Multipliers.IsOn(i) && cards >= Multipliers.ThresholdOf(i))
                return i + 1;
        return 0;
    }

    IEnumerable<(int, int, string)> Bands()
    {
        for (var i = 0; i < 3; i++)
            if (Multipliers.RangeOf(i) is var (from, to))
                yield return (from, to, $"× {i + 2}");
    }

    /// <summary>Prepares the screen for a new game. -1 means that a multiplier is off.</summary>
    public void InitNew(int mode, int i2x, int i3x, int i4x, float ratio)
    {
        id = "";
        btn_next.Key = "Calc_Big2_Setting_next";
        lbl_recount.Active = false;

        Multipliers.Init(i2x, i3x, i4x);
        f_mul = ratio;
        in_mul.Text = Amounts.Format(ratio);
        btn_mode.Selected = mode;
        UpdateModes(mode);
        UpdateSliders();
    }

    /// <summary>Prepares the screen for an existing sheet.</summary>
    public void InitEntry(string id)
    {
        if (user.data.GetCalcBig2Entry(id) is not { } entry)
            return;
        InitNew(entry.mode, entry.mul_2x, entry.mul_3x, entry.mul_4x, entry.ratio);
        this.id = id;
        btn_next.Key = "finish";
        lbl_recount.Active = entry.rounds.Count > 0;
    }

    void UpdateModes(int mode)
    {
        this.mode = mode;
        lbl_info.Key = mode == 0 ? "Calc_Big2_Setting_info_place" : "Calc_Big2_Setting_info_single";
    }

    void SetThreshold(int i, int cards)
    {
        Multipliers.SetThreshold(i, cards);
        UpdateSliders();
    }

    void Toggle(int i)
    {
        Multipliers.Toggle(i);
        UpdateSliders();
    }

    void UpdateSliders()
    {
        parent_num.Redraw();
        for (var i = 0; i < 3; i++)
        {
            btn_toggle[i].IsOn = Multipliers.IsOn(i);
            sliders[i].Value = Multipliers.ThresholdOf(i);
            sliders[i].Visible = Multipliers.IsOn(i);
        }
    }

    void Next()
    {
        f_mul = Amounts.Parse(in_mul.Text) ?? 0;
        if (id.Length == 0)
        {
            user.menu.CalcBig2Settings_Next();
            return;
        }
        if (user.data.GetCalcBig2Entry(id) is { } entry)
        {
            entry.mode = mode;
            entry.ratio = f_mul;
            entry.mul_2x = Multipliers[0];
            entry.mul_3x = Multipliers[1];
            entry.mul_4x = Multipliers[2];
            user.data.SaveCalcBig2Entry(entry);
        }
        user.menu.CalcBig2Settings_UpdateEntry(id);
    }
}
