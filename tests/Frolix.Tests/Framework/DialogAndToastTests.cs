using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Werewolf;
using SkiaSharp;

namespace Frolix.Tests.Framework;

public class DialogAndToastTests
{
    [Fact]
    public void Enter_keeps_the_player_in_the_room_and_confirms_harmless_questions()
    {
        using var stage = new EmptyStage();
        stage.Stage.Platform.FindText = key => key == "vote" ? "Vote for $1?" : key;
        var heard = new List<string>();
        var leave = stage.Show(DialogPanel.CreateLeaveQuestion("leave?", "leave", () => heard.Add("left")));
        var vote = stage.Show(DialogPanel.CreateConfirmation("vote", "do", () => heard.Add("voted")));
        var kill = stage.Show(DialogPanel.CreateConfirmation("kill?", "kill", () => heard.Add("killed"), isHarmful: true));

        void Ask(DialogPanel dialog, Action answer)
        {
            dialog.Active = true;
            stage.Stage.Run(1);
            answer();
            stage.Stage.Run(1);
        }

        // Enter is ignored until the dialog has fully appeared, because the key press may be meant for something else.
        leave.Active = true;
        stage.Stage.Run(.2);
        stage.Stage.Press(Key.Enter);
        Ask(leave, () => Assert.True(leave.Active));
        Ask(leave, () => stage.Stage.Press(Key.Enter));
        Assert.False(leave.Active);
        Ask(leave, () => stage.Stage.Tap("leave"));

        vote.Arguments = [new PlayerFace("Marco", default, 5)];
        Ask(vote, () =>
        {
            Assert.Equal(["Vote for ", "5", "Marco", "?"], stage.Stage.Texts().Take(4));
            stage.Stage.Press(Key.Enter);
        });
        Ask(vote, () => stage.Stage.Tap("common_btn_cancel"));

        Ask(kill, () => stage.Stage.Press(Key.Enter));
        Assert.True(kill.Active);
        stage.Stage.Tap("kill");
        stage.Stage.Run(1);
        Assert.Equal(["left", "voted", "killed"], heard);
    }

    [Fact]
    public void A_question_is_answered_once_and_nothing_below_it_gets_the_second_click()
    {
        using var empty = new EmptyStage();
        var stage = empty.Stage;
        var heard = new List<string>();
        empty.Show(new Panel { Touchable = true, Tapped = () => heard.Add("below") });
        var at = Vector2.Zero;

        void Twice(Action answer, double gap, int tabs = 0)
        {
            DialogPanel dialog = null!;
            var yes = new Button(ButtonKind.Primary, "yes", takesBackKey: true)
            {
                Tapped = () =>
                {
                    heard.Add("yes");
                    dialog.Close(dialog.Destroy);
                },
            };
            dialog = empty.Show(new DialogPanel("sure?") { Buttons = [yes] });
            stage.Run(1);
            at = yes.WorldPosition;
            for (; tabs > 0; tabs--)
                stage.Press(Key.Tab);

            heard.Clear();
            answer();
            stage.Run(gap);
            answer();
            stage.Run(1);
            Assert.Equal(["yes"], heard);
        }

        Twice(() => stage.Press(Key.Enter), .06);
        Twice(() => stage.Press(Key.Escape), .06);
        Twice(() => stage.Press(Key.Space), .06, tabs: 1);
        Twice(() => stage.Tap(at), .06);
        Twice(() => stage.Tap(at), .8); // The dialog has closed by then.
        stage.Tap(at);
        Assert.Equal(["yes", "below"], heard);
    }

    [Fact]
    public void A_second_tap_at_the_same_place_does_not_answer_the_question_that_the_first_one_opened()
    {
        using var empty = new EmptyStage();
        var stage = empty.Stage;
        var votes = 0;
        DialogPanel question = null!;
        empty.Show(new Panel { Touchable = true, Anchor = Anchor.Fill, Tapped = () => question.Active = true });
        question = empty.Show(DialogPanel.CreateConfirmation("out?", "vote out", () => votes++, isHarmful: true));
        question.Active = true;
        stage.Run(1);
        var place = question.Buttons[^1].WorldPosition;
        question.Close();
        stage.Run(1);

        stage.Tap(place);
        stage.Run(.7);
        stage.Tap(place + new Vector2(5));
        stage.Run(1);
        Assert.Equal((0, true), (votes, question.Active));

        // By now, the player has seen the question.
        stage.Tap(place);
        stage.Run(1);
        Assert.Equal((1, false), (votes, question.Active));

        // A tap somewhere else and a key answer the question at once, even if the mouse stays where it was.
        stage.Tap(place);
        stage.Run(.5);
        stage.Tap("common_btn_cancel");
        stage.Run(1);
        Assert.False(question.Active);
        stage.Tap(place);
        stage.Platform.Input.Focus(question.Buttons[^1], byKeyboard: true);
        stage.Press(Key.Space);
        stage.Run(1);
        Assert.Equal((2, false), (votes, question.Active));
    }

    [Fact]
    public void The_animal_above_a_dialog_is_not_on_the_screen_yet()
    {
        using var stage = new EmptyStage();
        stage.Show(new Row
        {
            Children = [.. Enumerable.Range(0, AvatarLook.Heads.Count - 1).Select(i => new Avatar(40) { Look = new AvatarLook(i, 0, 0) })],
        });
        for (var i = 0; i < 5; i++)
            Assert.Equal(AvatarLook.Heads.Count - 1, Peeker.ChooseLook(stage.Scene).Head);
    }

    [Fact]
    public void Nobody_can_touch_anything_until_the_eyes_have_opened()
    {
        using var stage = new EmptyStage();
        var taps = 0;
        var below = stage.Show(new PrimaryButton { Text = "Below", Tapped = () => taps++ });
        var eyes = stage.Show(new EyesClosed());
        stage.Stage.Run(1);

        stage.Stage.Tap(below.WorldPosition);
        eyes.Open();
        stage.Stage.Run(.2);
        stage.Stage.Tap(below.WorldPosition);
        Assert.Equal(0, taps);

        stage.Stage.Run(1);
        stage.Stage.Tap(below);
        Assert.Equal((1, false), (taps, eyes.Active));

        // If the eyes are opened while their screen is inactive, they open as soon as the screen becomes active.
        eyes.Parent!.Active = false;
        eyes.CloseAtOnce();
        eyes.Open();
        eyes.Parent.Active = true;
        stage.Stage.Run(2);
        Assert.False(eyes.Active);
    }

    [Fact]
    public void A_toast_stays_above_the_content_in_narrow_windows()
    {
        using var stage = new EmptyStage();
        var content = new Panel { Anchor = Anchor.Fill };
        stage.Show(new StagePanel { Top = new TopBar("title") { Right = [new IconButton("settings")] }, Content = [content] });
        var toast = Toast.ShowText("You're the host now");
        foreach (var (width, height) in (ReadOnlySpan<(int, int)>)[(1280, 720), (1024, 768), (720, 1000)])
        {
            stage.Stage.Resize(width, height);
            stage.Stage.Run(.5);
            Assert.True(toast.ToWorld(-toast.Size / 2).Y > content.ToWorld(content.Size / 2).Y, $"{width} x {height}");
        }
    }

    [Fact]
    public void A_tap_on_a_toast_closes_it_and_does_not_reach_the_screen()
    {
        using var stage = new EmptyStage();
        var taps = 0;
        stage.Show(new Panel { Anchor = Anchor.Fill, Touchable = true, Tapped = () => taps++ });
        var toast = Toast.ShowText("You're the host now");
        stage.Stage.Run(.5);
        stage.Stage.Tap(toast.WorldPosition);
        stage.Stage.Run(.5);
        Assert.Equal((true, 0), (toast.IsDestroyed, taps));
    }

    [Fact]
    public void A_toast_makes_room_for_the_buttons_of_the_next_screen()
    {
        using var stage = new EmptyStage();
        stage.Show(new StagePanel { Top = new TopBar("title") });
        var toast = Toast.ShowText("Somebody with a rather long name is at the door and can join when you're back in the lobby");
        stage.Stage.Run(1);

        var first = new GhostButton("1") { Width = 500 };
        stage.Show(new StagePanel { Top = new TopBar("title") { Right = [first, new GhostButton("2") { Width = 500 }] } });
        stage.Stage.Run(.1);
        Clears();
        first.Width = 700;
        stage.Stage.Run(.1);
        Clears();

        void Clears() => Assert.True(toast.ToWorld(toast.Size / 2).X <= first.ToWorld(-first.Size / 2).X);
    }

    /// <summary>At night in the werewolf game, a bright toast would draw attention to the player.</summary>
    [Fact]
    public void Toasts_wait_until_the_eyes_have_opened()
    {
        using var stage = new EmptyStage();
        var before = Toast.ShowText("before");
        stage.Stage.Run(.5);
        var eyes = stage.Show(new EyesClosed());
        stage.Stage.Run(.5);
        Assert.Equal(0, before.Alpha);

        var toast = Toast.ShowText("meanwhile");
        for (var i = 0; i < 100; i++)
        {
            stage.Stage.Run(.1);
            Assert.Equal(0, toast.Alpha);
        }
        eyes.Open();
        stage.Stage.Run(1.5);
        Assert.Equal(1, toast.Alpha);
        stage.Stage.Run(4);
        Assert.True(toast.IsDestroyed);

        // A toast that no longer matters is never shown.
        var gone = false;
        eyes.Close();
        toast = Toast.ShowText("outdated");
        toast.HideWhen = () => gone;
        stage.Stage.Run(1);
        gone = true;
        stage.Stage.Run(.1);
        Assert.True(toast.IsDestroyed);
    }

    [Fact]
    public void Panels_are_dark_and_their_texts_white_at_night()
    {
        using var stage = new EmptyStage();
        var text = new SurfaceLabel { Text = "?" };
        var panel = new PaperPanel { Anchor = Anchor.Fill, Children = [text] };
        var screen = stage.Show(new StagePanel(Theme.Game("werewolf")) { Content = [panel] });
        stage.Stage.Run(.1);
        SceneRenderer.CreatePicture(screen, .2f).Dispose();
        Assert.Equal((Theme.Paper, Theme.Ink), (panel.Colour, text.Colour));

        screen.FadeTo(Theme.Night);
        stage.Stage.Run(1);
        SceneRenderer.CreatePicture(screen, .2f).Dispose();
        Assert.Equal((Theme.NightPaper, Theme.White, Theme.Night), (panel.Colour, text.Colour, screen.Hue));
    }

    [Fact]
    public void White_text_is_readable_on_the_light_of_every_background()
    {
        foreach (var hue in Theme.Games.Append(Theme.Hub).Append(Theme.Night))
            Assert.True(1.05 / (Luminance(Colours.Mix(hue.Field, hue.Light, hue.Glow)) + .05) >= 4.5, hue.Id);

        static double Luminance(SKColor c) => .2126 * Linear(c.Red) + .7152 * Linear(c.Green) + .0722 * Linear(c.Blue);

        static double Linear(byte value)
        {
            var v = value / 255d;
            return v <= .04045 ? v / 12.92 : Math.Pow((v + .055) / 1.055, 2.4);
        }
    }
}
