using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Tools.Calculators;

/// <summary>The rules by which a mahjong game is counted. They can also be changed during the game.</summary>
public sealed class CalcMJSettingComponent : GenericMenuViewComponent
{
    const float PanelWidth = 1090, CaptionWidth = 300;

    static readonly Edges MarginBesideCaption = new(CaptionWidth, 0, 0, 0);

    readonly CalcMJSettingComponent_Item[] l_list_items =
        [.. Enumerable.Range(1, CalcData_MJ_Entry.MaxFaan).Select(f => new CalcMJSettingComponent_Item(f))];
    readonly SliderBar sld_min_f = CreateSlider(), sld_max_f = CreateSlider();
    readonly Label lbl_min_f = CreateCaption("Calc_MJ_Setting_faan_start"), lbl_max_f = CreateCaption("Calc_MJ_Setting_faan_end");
    readonly Segments btn_mode = new("Calc_MJ_Setting_btn_mode_a", "Calc_MJ_Setting_btn_mode_b");
    readonly Segments btn_mul = new("Calc_MJ_Setting_btn_mul_a", "Calc_MJ_Setting_btn_mul_b");
    readonly Segments steps_max_p = new() { Texts = [.. Enumerable.Repeat("", CalcData_MJ_Entry.StakeCount)] };
    readonly Toggle btn_custom = new();
    readonly Label lbl_recount = CalcBig2SettingComponent.CreateRecountNote();
    NumberScale trans_f = null!;
    Button btn_next = null!;

    /// <summary>The ID of the sheet that is edited. Empty for a new game.</summary>
    string id = "";

    /// <summary>The current choices, in the form of a sheet.</summary>
    internal CalcData_MJ_Entry Settings { get; private set; } = new() { min_f = 3, max_f = 10 };

    static SliderBar CreateSlider() => new()
    {
        Anchor = Anchor.FillMiddle, Margin = MarginBesideCaption,
        MinValue = 1, MaxValue = CalcData_MJ_Entry.MaxFaan, Step = 1,
    };

    static Label CreateCaption(string key) => new(key)
    {
        Anchor = Anchor.Left, Width = CaptionWidth - 16, Align = TextAlign.Left,
        FontSize = Theme.Body, Heavy = true, Colour = Theme.Ink, MaxLines = 2, LineHeight = 1.1f,
    };

    protected override Widget Layout()
    {
        sld_min_f.Changed = sld_max_f.Changed = _ => UpdateSliders();
        btn_mode.Changed = mode => Settings.mode = mode;
        btn_mul.Changed = mul => ChangeAndRefresh(() => Settings.mul = mul);
        steps_max_p.Changed = step => ChangeAndRefresh(() => Settings.max_p = step);
        btn_custom.Changed = on => ChangeAndRefresh(() => Settings.custom = on);

        return new StagePanel(Theme.Game("score"))
        {
            Top = new TopBar("Calc_MJ_Setting_title") { BackButton = { Type = nameof(UIBtn.Back), Active = true } },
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
                    Anchor = Anchor.FillLeft, Width = PanelWidth, Padding = new(Theme.Gap5, 28),
                    Children =
                    [
                        new Column
                        {
                            Anchor = Anchor.Fill, Justify = 0, Gap = Theme.Gap3,
                            Children =
                            [
                                CreateRow(92, CreateCaption("Calc_MJ_Setting_faan"), trans_f = new NumberScale
                                {
                                    Margin = MarginBesideCaption,
                                    StrengthOf = f => f >= Settings.min_f && f <= Settings.max_f ? 1 : 0,
                                }),
                                CreateRow(60, lbl_min_f, sld_min_f),
                                CreateRow(60, lbl_max_f, sld_max_f),
                                new Label("Calc_MJ_Setting_faan_desc")
                                {
                                    Anchor = Anchor.FillMiddle,
                                    FontSize = Theme.MinFontSize, Colour = Theme.Ink2, MaxLines = 2, LineHeight = 1.25f,
                                    Align = TextAlign.Left, Height = 70,
                                },
                                new Box
                                {
                                    Anchor = Anchor.FillMiddle, Height = 3, Margin = new(0, Theme.Gap2),
                                    Colour = Theme.RowLine,
                                },
                                CreateChoice("Calc_MJ_Setting_mode", btn_mode, "Calc_MJ_Setting_info_mode", 60),
                                CreateChoice("Calc_MJ_Setting_mul", btn_mul, "Calc_MJ_Setting_info_mul", 54),
                                new Label("Calc_MJ_Setting_max_p")
                                {
                                    Anchor = Anchor.FillMiddle,
                                    FontSize = Theme.Body, Heavy = true, Colour = Theme.Ink,
                                    Align = TextAlign.Left, Height = 48,
                                },
                                FillWidth(steps_max_p),
                            ],
                        },
                    ],
                },
                new PaperPanel
                {
                    Anchor = Anchor.Fill, Margin = new(PanelWidth + Theme.PanelGap, 0, 0, 0), Padding = new(Theme.Gap5, 28),
                    Children =
                    [
                        new SettingRow("Calc_MJ_Setting_custom")
                        {
                            Anchor = Anchor.FillTop, Height = 72,
                            Control = btn_custom, HasLine = false,
                        },
                        new Label("Calc_MJ_Setting_custom_desc")
                        {
                            Anchor = Anchor.FillTop, Y = -70,
                            FontSize = Theme.MinFontSize, Colour = Theme.Ink2,
                            Align = TextAlign.Left, Height = 40,
                        },
                        CalcMJSettingComponent_Item.Header(),
                        new ScrollView
                        {
                            Margin = new(0, 180, 0, 0), CornerRadius = Theme.Gap3,
                            Children = [new Column { Anchor = Anchor.FillTop, Gap = 6, Children = l_list_items }],
                        },
                    ],
                },
            ],
        };
    }

    static Panel CreateRow(float height, params Widget[] children) => new()
    {
        Anchor = Anchor.FillMiddle, Height = height,
        Children = children,
    };

    static Segments FillWidth(Segments segments)
    {
        segments.Anchor = Anchor.FillMiddle;
        return segments;
    }

    static Panel CreateChoice(string key, Segments segments, string info, int fontSize)
    {
        FillWidth(segments).Margin = new Edges(CaptionWidth, 0, 84, 0);
        return CreateRow(80, CreateCaption(key), segments, new IconButton("help", ButtonKind.Soft, 64)
        {
            Anchor = Anchor.Right,
            Name = info,
            Tapped = () => user.dialog.Show2(1900, 900, fontSize, user.loc(info), null, null, null),
        });
    }

    /// <summary>Prepares the screen for a new game.</summary>
    public void Init(int min_f, int max_f, int mode, int mul, int max_p, bool custom, List<float>? custom_p)
    {
        id = "";
        btn_next.Key = "Calc_Big2_Setting_next";
        lbl_recount.Active = false;
        Settings = new CalcData_MJ_Entry
        {
            min_f = min_f,
            max_f = max_f,
            mode = mode,
            mul = mul,
            max_p = max_p,
            custom = custom,
            custom_p = custom_p?.Count == CalcData_MJ_Entry.MaxFaan ? [.. custom_p] : [.. new float[CalcData_MJ_Entry.MaxFaan]],
        };

        sld_min_f.Value = min_f;
        sld_max_f.Value = max_f;
        btn_mode.Selected = mode;
        btn_mul.Selected = mul == 0 ? 0 : 1;
        steps_max_p.Selected = max_p;
        btn_custom.IsOn = custom;

        foreach (var item in l_list_items)
        {
            item.Init(value =>
            {
                Settings.custom_p[item.Faan - 1] = value;
                item.Show(Settings);
            });
        }
        Refresh();
    }

    /// <summary>Prepares the screen for an existing sheet.</summary>
    public void InitEntry(string id)
    {
        if (user.data.GetCalcMJEntry(id) is not { } entry)
            return;
        Init(entry.min_f, entry.max_f, entry.mode, entry.mul, entry.max_p, entry.custom, entry.custom_p);
        this.id = id;
        btn_next.Key = "finish";
        lbl_recount.Active = entry.rounds.Count > 0;
    }

    void UpdateSliders()
    {
        Settings.min_f = (int)sld_min_f.Value;
        Settings.max_f = Math.Max(Settings.min_f, (int)sld_max_f.Value);
        sld_max_f.Value = Settings.max_f;
        Refresh();
    }

    void ChangeAndRefresh(Action change)
    {
        change();
        Refresh();
    }

    void Refresh()
    {
        var s = Settings;
        trans_f.Redraw();
        lbl_min_f.Arguments = [s.min_f];
        lbl_max_f.Arguments = [s.max_f];
        btn_mul.Enabled = steps_max_p.Enabled = !s.custom;
        // The buttons for the stakes show the points of the highest hand.
        for (var step = 0; step < CalcData_MJ_Entry.StakeCount; step++)
            ((Label)steps_max_p.Children[step]).Text = Amounts.Format(CalcData_MJ_Entry.getP(s.mul, s.max_f, step));
        foreach (var item in l_list_items)
            item.Show(s);
    }

    void Next()
    {
        if (id.Length == 0)
        {
            user.menu.CalcMJSettings_Next();
            return;
        }
        if (user.data.GetCalcMJEntry(id) is { } entry)
        {
            var s = Settings;
            entry.min_f = s.min_f;
            entry.max_f = s.max_f;
            entry.max_p = s.max_p;
            entry.mode = s.mode;
            entry.mul = s.mul;
            entry.custom = s.custom;
            entry.custom_p = s.custom_p;
            user.data.SaveCalcMJEntry(entry);
        }
        user.menu.CalcMJSettings_UpdateEntry(id);
    }
}

/// <summary>A row with the points for a number of faan. If the players use their own points, it has a field for them.</summary>
sealed class CalcMJSettingComponent_Item : Panel
{
    const float RowHeight = 64;

    readonly Label lbl_text, lbl_tm;
    readonly InputField input;

    public CalcMJSettingComponent_Item(int faan)
    {
        Faan = faan;
        Anchor = Anchor.FillMiddle;
        Height = RowHeight;

        Add(new Box { Anchor = Anchor.Fill, Colour = Theme.PaperStripe, Radius = Theme.Gap3 });
        Add(PlaceInColumn(new Label { Text = $"{faan}", FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink }, 0));
        Add(PlaceInColumn(lbl_text = new Label { FontSize = Theme.Lead, Colour = Theme.Ink }, 1));
        Add(PlaceInColumn(input = new InputField
        {
            Height = 56,
            FontSize = Theme.Body, Align = TextAlign.Centre,
            MaxLength = 7, IgnoresInputMethod = true, Filter = Amounts.AmountCharactersOnly,
            Name = $"points_{faan}",
        }, 1));
        Add(PlaceInColumn(lbl_tm = new Label { FontSize = Theme.Lead, Colour = Theme.Ink2 }, 2));
    }

    public int Faan { get; }

    static Widget PlaceInColumn(Widget widget, int column)
    {
        widget.Width = 280;
        widget.X = (column - 1) * 310;
        return widget;
    }

    public static Panel Header() => new()
    {
        Anchor = Anchor.FillTop, Height = 52, Y = -122,
        Children =
        [
            .. new[] { "Calc_MJ_Setting_list_f", "Calc_MJ_Setting_list_p", "Calc_MJ_Setting_list_tm" }
                .Select((key, column) => PlaceInColumn(new Label(key) { FontSize = Theme.Small, Colour = Theme.Ink2 }, column)),
        ],
    };

    /// <param name="changed">Called with the points that the user has entered. 0 if the field is empty.</param>
    public void Init(Action<float> changed)
    {
        input.Text = "";
        input.Changed = text =>
        {
            if (text.Length == 0)
                changed(0);
            else if (Amounts.Parse(text) is { } value)
                changed(value);
        };
    }

    public void Show(CalcData_MJ_Entry settings)
    {
        Active = Faan >= settings.min_f && Faan <= settings.max_f;
        lbl_text.Active = !settings.custom;
        input.Active = settings.custom;

        lbl_text.Text = Amounts.Format(settings.BasePoints(Faan));
        lbl_tm.Text = Amounts.Format(3 * settings.PaymentForSelfDrawn(Faan));

        // The calculated value is only the placeholder, because the user hasn't entered it.
        input.Placeholder.Text = Amounts.Format(CalcData_MJ_Entry.getP(settings.mul, Faan, settings.max_p));
        if (!input.IsFocused)
            input.Text = settings.custom_p[Faan - 1] is var ownPoints and not 0 ? Amounts.Format(ownPoints) : "";
    }
}
