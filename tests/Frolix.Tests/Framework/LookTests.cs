/*
 * Drives the visible controls as a user would and checks what they report and where they stand.
 * Each test shows its widgets on a new EmptyStage, sends taps, pointer events or keys, and lets
 * stage time pass with Run where something repeats or animates. Callbacks write to local lists or
 * counters, so the order and number of reports are checked along with the final state. Local
 * coordinates start at a widget's centre and y grows upwards.
 */
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Tests.Framework;

public class LookTests
{
    [Fact]
    public void A_tap_on_a_switch_or_on_its_row_switches_it()
    {
        using var stage = new EmptyStage();
        var heard = new List<string>();
        var own = new Toggle { Changed = on => heard.Add($"own {on}") };
        var disabled = new Toggle { Enabled = false, Changed = _ => heard.Add("disabled") };
        var row = new SettingRow { Text = "Sound", Width = 600, Control = own };
        stage.Show(new Column { Gap = 20, Children = [row, disabled] });

        stage.Stage.Tap(own);
        // This point is 200 left of the row's centre, on the row but away from the switch, and it
        // must switch back what the first tap switched on.
        stage.Stage.Tap(row.ToWorld(new Vector2(-200, 0)));
        stage.Stage.Tap(disabled);
        Assert.Equal(["own True", "own False"], heard);
    }

    [Fact]
    public void A_held_stepper_button_repeats_until_the_limit()
    {
        using var stage = new EmptyStage();
        var heard = new List<int>();
        var stepper = stage.Show(new Stepper { Value = 3, MinValue = 2, MaxValue = 6, Changed = heard.Add });
        // The stepper stands in the middle of the stage, so these offsets from its centre also
        // serve as stage positions.
        Vector2 minus = new(-82, 0), plus = new(82, 0);
        stage.Stage.Tap(minus);
        stage.Stage.Tap(minus);
        // The second tap is already at the minimum of 2 and must not report anything.
        Assert.Equal([2], heard);

        stage.Stage.Platform.Input.PointerDown(plus);
        // Three seconds are enough to climb from 2 to 6. Each step is reported once, and holding
        // on at the limit adds nothing.
        stage.Stage.Run(3);
        stage.Stage.Platform.Input.PointerUp(plus);
        stage.Stage.Run(.1);
        Assert.Equal([2, 3, 4, 5, 6], heard);
        Assert.Equal(6, stepper.Value);

        // After that, the buttons still react to the keyboard.
        stage.Stage.Platform.Input.PointerDown(minus);
        // Half a second gives a single step to 5, so the repeat hasn't begun yet. Tab and
        // Shift+Tab bring the focus back to the same button, and Enter makes the step to 4. The
        // slice skips the five earlier reports.
        stage.Stage.Run(.5);
        stage.Stage.Platform.Input.PointerUp(minus);
        stage.Stage.Press(Key.Tab);
        stage.Stage.Press(Key.Tab, shift: true);
        stage.Stage.Press(Key.Enter);
        Assert.Equal([5, 4], heard[5..]);
    }

    [Fact]
    public void A_tap_selects_the_segment_below_the_pointer()
    {
        using var stage = new EmptyStage();
        var heard = new List<int>();
        var segments = stage.Show(new Segments { Texts = ["a", "b", "c"], Width = 600, Changed = heard.Add });
        foreach (var text in (string[])["c", "b", "b", "a"])
            stage.Stage.Tap(text);
        // Four taps give three reports, because the second tap on "b" changes nothing.
        Assert.Equal([2, 1, 0], heard);
        Assert.Equal(0, segments.Selected);

        // With the keyboard, the pointer's position doesn't matter.
        stage.Stage.Platform.Input.PointerMoved(new Vector2(200, 0));
        stage.Stage.Press(Key.Tab);
        stage.Stage.Press(Key.Enter);
        Assert.Equal(0, segments.Selected);
        stage.Stage.Press(Key.Right);
        Assert.Equal(1, segments.Selected);
    }

    /// <summary>
    /// The zoom stays 1 in windows wider than 16:9 and shrinks in narrower ones: 4:3 divided by
    /// 16:9 is .75.
    /// </summary>
    [Theory]
    [InlineData(1920, 1080, 1)]
    [InlineData(2560, 1080, 1)]
    [InlineData(1440, 1080, .75)]
    public void A_screen_fits_every_window(int width, int height, double zoom)
    {
        using var stage = new EmptyStage();
        stage.Stage.Resize(width, height);
        var left = new PaperPanel { Anchor = Anchor.FillLeft, Width = 584 };
        var right = new PaperPanel { Anchor = Anchor.TopRight, Width = 1500, Height = 300 };
        var go = new PrimaryButton { Text = "Go", Width = 430, Height = 112, Anchor = Anchor.Right };
        stage.Show(new StagePanel
        {
            Top = new TopBar(),
            Counter = new Counter { Children = [go] },
            Content = [left, right],
        });

        var half = stage.Scene.Width / 2;
        // Beyond the stage width, the content stops spreading, so a very wide window gets the same
        // edges as a normal one. Only the margin scales with the zoom.
        var side = (float)(Math.Min(half, Theme.StageWidth / 2) - Theme.ScreenMargin * zoom);
        Assert.Equal(-side, left.ToWorld(-left.Size / 2).X, 1f);
        Assert.Equal(side, right.ToWorld(right.Size / 2).X, 1f);
        Assert.Equal(side, go.ToWorld(go.Size / 2).X, 1f);
        Assert.Equal(640 - Theme.ContentTop * zoom, left.ToWorld(left.Size / 2).Y, 1.0);
        // The content ends above the counter, and the button stands on it.
        var counter = -640 + (1280 - Theme.CounterTop) * zoom;
        Assert.True(left.ToWorld(-left.Size / 2).Y > counter + 20 && go.ToWorld(go.Size / 2).Y < counter - 20);
    }

    [Fact]
    public void A_dialog_blocks_the_screen_until_it_has_disappeared()
    {
        using var stage = new EmptyStage();
        var taps = 0;
        var below = stage.Show(new PrimaryButton { Text = "Below", Y = 500, Tapped = () => taps++ });
        var left = 0;
        // The button's callback captures the variable before it is assigned; this works because
        // the callback runs only on a tap.
        DialogPanel dialog = null!;
        dialog = stage.Show(new DialogPanel
        {
            Text = "Leave?",
            Buttons =
            [
                new SoftButton { Text = "Yes" },
                new PrimaryButton { Text = "No", Tapped = () => dialog.Close(() => left++) },
            ],
        });
        stage.Stage.Run(1);

        stage.Stage.Tap(below.WorldPosition);
        Assert.Equal(0, taps);

        stage.Stage.Tap("No");
        // Closing takes time: right after the tap the dialog is still active and the callback
        // hasn't run. Both change within the next half second.
        Assert.Equal((0, true), (left, dialog.Active));
        stage.Stage.Run(.5);
        Assert.Equal((1, false), (left, dialog.Active));
        stage.Stage.Tap(below);
        Assert.Equal(1, taps);

        // The dialog can be shown again.
        dialog.Active = true;
        stage.Stage.Run(1);
        // Showing the dialog again must not run the callback of the earlier closing a second time.
        Assert.Equal((1, true), (left, dialog.Active));
        stage.Stage.Tap("No");
    }

    [Fact]
    public void A_sentence_names_players_wraps_and_follows_the_language()
    {
        using var stage = new EmptyStage();
        var texts = new Dictionary<string, string> { ["lost"] = "Last night we lost $1, in spite of $2." };
        stage.Stage.Platform.FindText = key => texts.GetValueOrDefault(key);
        PlayerFace marco = new("Marco", default, 5), karen = new("Karen", default, 2);
        // The first argument fills $1 with a list of faces, each shown as number and name; the
        // second fills $2 with plain text.
        var sentence = stage.Show(new PlayerText("lost") { Width = 4000, Arguments = [new[] { marco, karen }, 3] });
        // At a width of 4000 the sentence fits on one line, which gives the line height for the
        // comparison below.
        var line = sentence.Size.Y;
        Assert.Equal(["Last night we lost ", "5", "Marco", "2", "Karen", ", in spite of 3."], stage.Stage.Texts());

        sentence.Width = 500;
        stage.Scene.Layout();
        Assert.True(sentence.Size.Y >= 2 * line);
        // Half the width is 250, and 2 more are allowed for rounding. Parts must stay inside on
        // both sides.
        Assert.All(sentence.Children.OfType<Widget>(), part => Assert.InRange(MathF.Abs(part.Position.X) + part.Size.X / 2, 0, 252));

        // The new text starts with a placeholder and has no $2: no empty part may appear in front,
        // and the unused argument is ignored.
        texts["lost"] = "$1死亡";
        stage.Scene.RefreshTexts();
        stage.Scene.Layout();
        Assert.Equal(["5", "Marco", "2", "Karen", "死亡"], stage.Stage.Texts());
    }
}
