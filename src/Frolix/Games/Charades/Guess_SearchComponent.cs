using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Charades;

/// <summary>Searches the web for words about a topic that the players type.</summary>
public sealed class Guess_SearchComponent : GenericMenuViewComponent
{
    /// <summary>
    /// A round needs <c>MinWords</c>. During the search, the number of words is shown from <c>MinShownCount</c> on.
    /// </summary>
    const int MinWords = 5, MaxShownWords = 5, MaxLines = 3, MinShownCount = 10;

    /// <summary>The width that is available on the narrowest stage.</summary>
    const float MaxLineWidth = Theme.MinStageWidth - 2 * Theme.ScreenMargin - 80;

    readonly InputField lbl_input = new("Guess_Search_hint")
    {
        Name = "lbl_input",
        Anchor = Anchor.FillMiddle, Grow = 1, Width = 400, Height = 112,
        FontSize = Theme.H3, MaxLength = 60,
    };
    readonly Button btn_search = new PaperButton("Guess_Search_btn_search", "search") { Name = "btn_search", Height = 112 };
    readonly Button btn_next = new PrimaryButton("common_btn_next", "next")
    {
        Name = "btn_next",
        Anchor = Anchor.Right, Width = 480, Height = 112,
    };
    readonly Label lbl_searching_count = CreateCountLabel(Theme.H3), lbl_searched_count = CreateCountLabel(Theme.H1);
    readonly Column lbl_searched_words = new() { Gap = Theme.Gap4 };
    readonly Label go_failed = new("Guess_Search_failed")
    {
        FontSize = Theme.H2, Heavy = true, Colour = Theme.Ink, MaxLines = 2,
        Anchor = Anchor.FillMiddle, Height = 200,
    };
    Widget go_init = null!, go_searching = null!, go_searched = null!;

    static GuessSearchController Finder => GuessSearchController.Instance;

    static Label CreateCountLabel(float size) =>
        new() { FontSize = size, Heavy = true, Colour = Theme.Ink, Height = size * 1.5f };

    protected override Widget Layout()
    {
        lbl_input.Submitted = _ => Search();
        btn_search.Tapped = Search;
        btn_next.Tapped = () => user.menu.Guess_Search_Next(Finder.s_keywords);

        return new StagePanel(Theme.Game("charades"))
        {
            Top = new TopBar("game_charades")
            {
                BackButton = { Type = nameof(UIBtn.Back), Active = true },
                Subtitle = { Key = "Guess_Search_title" },
            },
            Counter = new Counter { Children = [btn_next] },
            Content =
            [
                new Row { Anchor = Anchor.FillTop, Height = 124, Gap = Theme.Gap4, Children = [lbl_input, btn_search] },
                new PaperPanel
                {
                    Anchor = Anchor.Fill, Margin = new Edges(0, 124 + Theme.PanelGap, 0, 0),
                    Children =
                    [
                        go_init = new CategoryPicture("charades")
                        {
                            Key = "search", CornerRadius = Theme.PanelRadius,
                            Anchor = Anchor.Centre, Width = 600, Height = 400,
                        },
                        go_searching = new Column
                        {
                            Gap = Theme.PanelGap,
                            Children =
                            [
                                new WaitingIndicator(5, 170),
                                new Label("Guess_Search_searching") { FontSize = Theme.H2, Heavy = true, Colour = Theme.Ink },
                                lbl_searching_count,
                            ],
                        },
                        go_searched = new Column { Gap = Theme.PanelGap, Children = [lbl_searched_count, lbl_searched_words] },
                        go_failed,
                    ],
                },
            ],
        };
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        Show(go_init);
    }

    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        Platform.Current.Input.Focus(lbl_input);
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        Finder.Stop();
    }

    void Show(Widget state)
    {
        foreach (var widget in (Widget[])[go_init, go_searching, go_searched, go_failed])
            widget.Active = widget == state;
        btn_next.Enabled = state == go_searched;
    }

    void Search()
    {
        if (lbl_input.Text.Trim().Length == 0)
        {
            Motion.Shake(lbl_input);
            return;
        }
        Show(go_searching);
        Finder.Search(lbl_input.Text.Trim(), ShowResult);
    }

    internal void ShowResult(IReadOnlyList<string> words)
    {
        Show(words.Count < MinWords ? go_failed : go_searched);
        go_failed.Key = Finder.HasFailed ? "error" : "Guess_Search_failed";
        lbl_searched_count.Text = CountText("Guess_Search_searched_count", words.Count);

        lbl_searched_words.Clear();
        Row? line = null;
        foreach (var chip in words.Take(MaxShownWords).Select(word => new Chip(ChipKind.Good, fontSize: Theme.H2) { Text = word }))
        {
            if (line == null || line.Measure().X + Theme.Gap4 + chip.Measure().X > MaxLineWidth)
            {
                if (lbl_searched_words.Children.Count == MaxLines)
                    break;
                lbl_searched_words.Add(line = new Row { Gap = Theme.Gap4 });
            }
            line.Add(chip);
        }
    }

    static string CountText(string key, int words) => string.Format(CultureInfo.InvariantCulture, user.loc(key), words);

    protected override void OnStep()
    {
        base.OnStep();
        if (!go_searching.IsActive)
            return;
        var found = Finder.s_keywords.Count;
        lbl_searching_count.Text = found < MinShownCount ? "" : CountText("Guess_Search_searching_count", found);
    }
}
