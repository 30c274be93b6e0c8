using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>Explains the rules in three pictures, after all players have seen their words.</summary>
public sealed class Cover_TutorialComponent : CoverScreen
{
    /// <summary>The animals that act out the rules, and the signs that they hold up.</summary>
    static readonly (string Head, string Body, string Sign)[][] Scenes =
    [
        [("cat", "tee-stripes", "speak"), ("fox", "tang", "speak"), ("rabbit", "sailor", "speak")],
        [("bear", "tuxedo", "help"), ("raccoon", "scarf", "eye-off"), ("frog", "aloha", "help")],
        [("koala", "apron", "vote"), ("penguin", "puffer", "dead"), ("panda", "overalls", "vote")],
    ];

    HandOverStage stage = null!;
    Button btn_next = null!;

    protected override Widget Layout()
    {
        var cards = new Row
        {
            Anchor = Anchor.Fill, Margin = new Edges(0, 150, 0, 0), Gap = Theme.PanelGap,
            Children = [.. Scenes.Select(CreateCard)],
        };
        return stage = new HandOverStage(btn_next = new PrimaryButton("Cover_Tutorial_btn_next", "play"))
        {
            Content = [new Label("Cover_Tutorial_title") { FontSize = Theme.H1, Heavy = true, Anchor = Anchor.Top }, cards],
            Tweens = { ["arrive"] = [Tween.Stagger(cards, .12f)] },
        };
    }

    static Widget CreateCard((string Head, string Body, string Sign)[] scene, int index)
    {
        var hue = Theme.Game("undercover");
        var crew = new CrewRow(300) { Anchor = Anchor.FillBottom, FigureDistance = 190 };
        crew.Show([.. scene.Select(m => new CrewMember(AvatarLook.Of(m.Head, m.Body), Sign: m.Sign, SignColour: hue.Field))]);
        return new PaperPanel
        {
            Anchor = Anchor.FillLeft, Width = 400, Grow = 1,
            Children =
            [
                new Panel
                {
                    Margin = new Edges(0, 0, 0, 300), Clips = true, CornerRadius = Theme.FieldRadius,
                    Children = [new Box { Anchor = Anchor.Fill, Colour = hue.Tint }, crew],
                },
                new Label($"Cover_Tutorial_{index + 1}")
                {
                    FontSize = 48, Colour = Theme.Ink, MaxLines = 0,
                    Anchor = Anchor.FillBottom, Height = 280,
                },
            ],
        };
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        btn_next.Tapped = user.menu.Cover_Tutorial_Next;
        stage.LightLamps(CoverGame.Instance.l_players.Count);
    }
}
