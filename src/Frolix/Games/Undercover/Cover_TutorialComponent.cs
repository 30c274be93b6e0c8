using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Undercover;

/// <summary>Everybody knows their word: the rules, in three pictures.</summary>
public sealed class Cover_TutorialComponent : CoverScreen
{
    static readonly string[] Icons = ["speak", "eye-off", "vote"];
    HandOverStage stage = null!;
    Button btn_next = null!;

    protected override Widget Layout()
    {
        var cards = new Row { Anchor = Anchor.Fill, Margin = new Edges(0, 150, 0, 0), Gap = Theme.PanelGap, Children = [.. Icons.Select(Step)] };
        return stage = new HandOverStage(btn_next = new PrimaryButton("Cover_Tutorial_btn_next", "play"))
        {
            Content = [new Label("Cover_Tutorial_title") { FontSize = Theme.H1, Heavy = true, Anchor = Anchor.Top }, cards],
            Tweens = { ["arrive"] = [Tween.Stagger(cards, .12f)] },
        };
    }

    static Widget Step(string icon, int index) => new PaperPanel
    {
        Anchor = Anchor.FillLeft, Width = 400, Grow = 1,
        Children =
        [
            new Column
            {
                Anchor = Anchor.FillMiddle, Gap = Theme.PanelGap,
                Children = [new StepPicture(icon), new Label($"Cover_Tutorial_{index + 1}") { FontSize = Theme.H3, Colour = Theme.Ink, Lines = 0, Anchor = Anchor.FillMiddle }],
            },
        ],
    };

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        btn_next.Tapped = Next;
        stage.Light(CoverGame.Instance!.l_players.Count);
    }

    void Next() => MenuController.Instance!.Cover_Tutorial_Next();

    /// <summary>An icon on a disc in the game's colours.</summary>
    sealed class StepPicture : Widget
    {
        readonly string icon;

        public StepPicture(string icon)
        {
            this.icon = icon;
            Width = Height = 220;
        }

        protected override void Draw(Painter p)
        {
            var hue = Theme.HueOf(this);
            p.Dot(Size.X / 2, Size.Y / 2, Size.X / 2, hue.Tint);
            p.Icon(icon, Size.X / 2, Size.Y / 2, Size.X * .58f, hue.Field);
        }
    }
}
