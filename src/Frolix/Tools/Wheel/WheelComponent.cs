using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Tools;

/// <summary>
/// The decision wheel: pages with weighted entries. The wheel is shown beside the list of its entries.
/// A spin moves it to the middle and announces the entry under the pointer.
/// </summary>
sealed partial class WheelComponent : GenericMenuViewComponent
{
    const float ListLeft = 858;

    /// <summary>
    /// The kinds of <see cref="Peg"/> from which the slices and their texts take their colours.
    /// In this order, neighbours have different colours.
    /// </summary>
    static readonly int[] kinds = [0, 1, 2, 5, 6, 3, 4, 7];
    static readonly SKColor[] colors_main = [.. kinds.Select(Peg.SurfaceColour)], colors_sub = [.. kinds.Select(Peg.TextColour)];

    WheelStand stand = null!;
    InputField input_name = null!;
    ScrollView scroll = null!;
    UIGrid grid_entries = null!;
    HugeLabel lbl_result = null!;
    Label lbl_portion = null!;
    Box result = null!;
    Confetti confetti = null!;
    Button btn_start = null!, btn_restart = null!, btn_back = null!;
    Button btn_add_page = null!, btn_add_entry = null!, btn_show_portion = null!;
    IconButton btn_last_page = null!, btn_next_page = null!;
    UITweener twn_alpha = null!, twn_alpha2 = null!, twn_alpha3 = null!;
    TweenPosition twn_wheel = null!;

    protected override Widget Layout()
    {
        PaperPanel list;
        var stage = new StagePanel(Theme.Game("wheel"))
        {
            Glow = new(0, 600),
            Top = new TopBar("common_btn_wheel") { BackButton = { Type = nameof(UIBtn.Back), Active = true } },
            Counter = new Counter
            {
                Children =
                [
                    btn_add_page = new PaperButton("Wheel_btn_add_page", "plus") { Anchor = Anchor.Left, Tapped = NextPage },
                    btn_start = new PrimaryButton("Wheel_btn_start", "play")
                    {
                        Anchor = Anchor.Right, Height = 112, Width = 430,
                        Silent = true, Tapped = d_debug,
                    },
                    btn_back = new PaperButton("common_btn_edit", "pencil")
                    {
                        Anchor = Anchor.Left, Height = 112, Width = 330,
                        Silent = true, Tapped = d_back,
                    },
                    btn_restart = new PrimaryButton("Wheel_btn_restart", "repeat")
                    {
                        Anchor = Anchor.Right, Height = 112, Width = 430,
                        Silent = true, Tapped = d_restart,
                    },
                ],
            },
            Content =
            [
                list = new PaperPanel
                {
                    Anchor = Anchor.Fill, Margin = new Edges(ListLeft, 0, 0, 0), FadesAsOne = true,
                    Children =
                    [
                        btn_last_page = new IconButton("back", ButtonKind.Soft, 84) { Anchor = Anchor.TopLeft, Tapped = LastPage },
                        input_name = new InputField("Wheel_title_hint")
                        {
                            Anchor = Anchor.FillTop, Margin = new Edges(108, 0),
                            FontSize = Theme.H3, Align = TextAlign.Centre,
                            MaxLength = 40,
                            Changed = ChangePageName,
                        },
                        btn_next_page = new IconButton("next", ButtonKind.Soft, 84) { Anchor = Anchor.TopRight, Tapped = NextPage },
                        scroll = new ScrollView
                        {
                            Margin = new Edges(0, 112, 0, 108), CornerRadius = 28,
                            Children = [grid_entries = new UIGrid { Anchor = Anchor.FillTop, Columns = 2, Gap = 20, LineGap = 0 }],
                        },
                        btn_add_entry = new SoftButton("Wheel_btn_add_entry", "plus") { Anchor = Anchor.BottomLeft, Tapped = AddSlice },
                        lbl_portion = new Label("Wheel_portion_desc")
                        {
                            Anchor = Anchor.FillBottom, Margin = new Edges(330, 0, 330, 0), Height = 84,
                            FontSize = Theme.Small, Colour = Theme.Ink2, MaxLines = 2, LineHeight = 1.25f,
                        },
                        btn_show_portion = new SoftButton("Wheel_btn_portion", "chances")
                        {
                            Anchor = Anchor.BottomRight,
                            Tapped = () => ShowPortion(!b_showPortion),
                        },
                    ],
                },
                // The result replaces the list, beside the wheel.
                result = new Box
                {
                    Anchor = Anchor.Fill, Margin = new Edges(ListLeft, 0, 0, 0), Radius = Theme.DialogRadius, FadesAsOne = true,
                    Children = [lbl_result = new HugeLabel { MaxFontSize = 260, Margin = new Edges(80, 60) }],
                },
                stand = new WheelStand { Anchor = Anchor.Left, PegPassed = SignalPeg },
            ],
            BehindContent = [confetti = new Confetti { Margin = Confetti.BelowHeader, Palette = colors_main }],
        };

        stage.Tweens["StartWheel"] =
        [
            twn_alpha = Tween.Fade(list, 1, 0, Motion.Move),
            Tween.Shift(list, default, new(160, 0), Motion.Scene, ease: Ease.In),
            twn_alpha2 = Tween.Fade(btn_start, 1, 0, Motion.Quick),
            twn_alpha3 = Tween.Fade(btn_add_page, 1, 0, Motion.Quick),
        ];
        stage.Tweens["ToMiddle"] = [twn_wheel = Tween.Shift(stand, default, default, .6f)];
        stage.Tweens["StartResult"] = [Tween.Pop(result, .3f), Tween.Fade(result, 0, 1, Motion.Tap)];
        stage.Tweens["StartOptions"] =
        [
            .. new[] { btn_restart, btn_back }
                .SelectMany(b => new UITweener[] { Tween.Fade(b, 0, 1, .5f), Tween.Rise(b, seconds: .5f) }),
        ];
        return stage;
    }
}
