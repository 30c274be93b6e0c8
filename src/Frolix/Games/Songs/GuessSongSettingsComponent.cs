using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Games.Songs;

/// <summary>
/// The settings of the song quiz: the number of teams, where songs start, and whether their titles are hidden.
/// </summary>
public sealed class GuessSongSettingsComponent : GenericMenuViewComponent
{
    const int Rounds = 10;

    readonly CountSlider sld_total = new(1, GuessSongGame.MaxTeams)
    {
        Anchor = Anchor.FillMiddle, Margin = new Edges(300, 0, 20, 0),
    };
    readonly TwoAnswers startQuestion = new(
        "GuessSong_Settings_start", "GuessSong_Settings_start_desc",
        ("GuessSong_Settings_btn_start_fix", "start_best"),
        ("GuessSong_Settings_btn_start_rand", "start_random"));
    readonly TwoAnswers titlesQuestion = new(
        "GuessSong_Settings_hide", "GuessSong_Settings_hide_desc",
        ("GuessSong_Settings_btn_hide_off", "titles_shown"),
        ("GuessSong_Settings_btn_hide_on", "titles_hidden"));

    DialogPanel go_rights = null!;

    protected override Widget Layout() => new StagePanel(Theme.Game("song"))
    {
        Children = [go_rights = CreateRightsDialog()],
        Top = new TopBar("game_song")
        {
            BackButton = { Type = nameof(UIBtn.Back), Active = true },
            Subtitle = { Key = "GuessSong_Settings_title" },
            Right = [new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
        },
        Counter = new Counter
        {
            Children =
            [
                new GhostButton("GuessSong_Settings_btn_rights", "info")
                {
                    Name = "btn_rights",
                    Anchor = Anchor.Left, Height = 84,
                    Active = go_rights.Extra!.Children.Count > 0,
                    Tapped = () => go_rights.Active = true,
                },
                new PrimaryButton("common_btn_start", "play")
                {
                    Name = "btn_next",
                    Anchor = Anchor.Right, Width = 480, Height = 112,
                    Tapped = Next,
                },
            ],
        },
        Content =
        [
            new PaperPanel
            {
                Anchor = Anchor.FillTop, Height = 180,
                Children =
                [
                    new Label("GuessSong_Settings_teams") { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Anchor = Anchor.Left },
                    sld_total,
                ],
            },
            new Row
            {
                Anchor = Anchor.Fill, Margin = new Edges(0, 180 + Theme.PanelGap, 0, 0), Gap = Theme.PanelGap,
                Children = [startQuestion, titlesQuestion],
            },
        ],
    };

    /// <summary>Links to pages about the rights to the songs. Each is shown only if its address is set.</summary>
    static DialogPanel CreateRightsDialog()
    {
        DialogPanel panel = null!;
        var buttons = new Column { Gap = Theme.Gap4, Width = 900 };
        foreach (var (i, address) in Servers.SongRights.Index())
            if (address.Length > 0)
            {
                buttons.Add(new SoftButton($"GuessSong_Settings_rights_{i + 1}", i == 4 ? "mail" : "link")
                {
                    Anchor = Anchor.FillMiddle,
                    Tapped = () => Platform.Current.OpenAddress(address),
                });
            }
        return panel = new DialogPanel("GuessSong_Settings_rights_title")
        {
            Active = false,
            Extra = buttons,
            Buttons = [new Button(ButtonKind.Primary, "common_btn_close", takesBackKey: true) { Tapped = () => panel.Close() }],
        };
    }

    public void Init(int teams, bool rand, bool hidden)
    {
        sld_total.Value = teams;
        startQuestion.IsSecond = rand;
        titlesQuestion.IsSecond = hidden;
    }

    void Next() => user.menu.GuessSong_Settings_Next(
        (int)sld_total.Value, Rounds,
        startQuestion.IsSecond, false, titlesQuestion.IsSecond);

    /// <summary>A question with two answers, each with a picture.</summary>
    sealed class TwoAnswers : PaperPanel
    {
        readonly AnswerTile first, second;

        public TwoAnswers(string question, string remark, (string Key, string Image) a, (string Key, string Image) b)
        {
            Anchor = Anchor.FillLeft;
            Grow = 1;
            first = new AnswerTile(a.Key, a.Image, () => IsSecond = false);
            second = new AnswerTile(b.Key, b.Image, () => IsSecond = true);
            Add(new Label(question) { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Anchor = Anchor.FillTop, Height = 64 });
            Add(new Row { Anchor = Anchor.Fill, Margin = new Edges(0, 88, 0, 116), Gap = Theme.Gap4, Children = [first, second] });
            Add(new Label(remark) { FontSize = Theme.Body, Colour = Theme.Ink2, MaxLines = 2, Anchor = Anchor.FillBottom, Height = 96 });
        }

        public bool IsSecond
        {
            get => second.IsChosen;
            set
            {
                first.IsChosen = !value;
                second.IsChosen = value;
            }
        }
    }

    /// <summary>An answer that can be chosen.</summary>
    sealed class AnswerTile : Pressable
    {
        readonly Sprite picture;
        readonly Label text;
        readonly Badge tick = new(60) { Icon = "check", Fill = Theme.Jade };

        public AnswerTile(string key, string image, Action choose)
        {
            Anchor = Anchor.FillLeft;
            Grow = 1;
            Tapped = choose;
            Add(picture = new Sprite("setting/" + image));
            Add(text = new Label(key) { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink });
            Add(tick);
        }

        public bool IsChosen
        {
            get;
            set
            {
                SetAndRedraw(ref field, value);
                tick.Active = value;
            }
        }

        protected override void ArrangeChildren()
        {
            var height = Math.Min(Size.Y - 96, (Size.X - 32) / 1.5f);
            PlaceChild(picture, new(0, 32), new(height * 1.5f, height));
            PlaceChild(text, new(0, 44 - Size.Y / 2), new(Size.X - 24, 60));
            PlaceChild(tick, new(Size.X / 2 - 44, Size.Y / 2 - 44), new(60));
        }

        protected override void Draw(Painter p)
        {
            var hue = Theme.HueOf(this);
            var fill = IsChosen ? hue.Tint : Colours.Mix(Theme.Paper2, Theme.White, .5f * HoverProgress);
            p.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, fill);
            if (IsChosen)
                p.Frame(4, 4, Size.X - 8, Size.Y - 8, Theme.FieldRadius - 4, hue.Field, 8);
            DrawFocus(p, Theme.FieldRadius);
        }
    }
}
