using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;
using Frolix.Tools;

namespace Frolix.Tests;

public sealed class WheelTests : IDisposable
{
    readonly Stage stage = new(new App(), new StartOptions { Sample = "Wheel/first-time", Language = "english" });

    WheelComponent Screen => Do(() => user.menu.Screen<WheelComponent>(UIView.Wheel));

    public WheelTests() => stage.Run(1);

    public void Dispose() => stage.Dispose();

    T Do<T>(Func<T> action)
    {
        using (stage.Platform.Enter())
            return action();
    }

    void Do(Action action)
    {
        using (stage.Platform.Enter())
            action();
    }

    string StoredWheels
    {
        get => Do(() => user.data.wheel);
        set => Do(() => user.data.wheel = value);
    }

    /// <summary>Leaves the screen and opens it again.</summary>
    void Reopen()
    {
        Do(() => user.menu.RemoveViewOnTop());
        stage.Run(1);
        Do(() => user.menu.AddViewOnTop(UIView.Wheel, false, false));
        stage.Run(1);
    }

    List<T> ActiveWidgets<T>() where T : Widget => [.. Screen.go_root!.Tree().OfType<T>().Where(w => w.IsActive)];

    List<string> Names => [.. Screen.wheel.l_entries.Select(e => e.name)];

    List<TextField> NameFields =>
        [.. ActiveWidgets<WheelComponent_Entry>().Select(row => row.Children.OfType<TextField>().Single())];

    IconButton RemoveButton(int row) => ActiveWidgets<WheelComponent_Entry>()[row].Children.OfType<IconButton>().Single();

    static bool IsOffered(Stage stage, string text) => stage.Find(text) is { IsActive: true } button && button.Alpha > 0;

    [Theory]
    [InlineData(1 / 60f), InlineData(1 / 144f), InlineData(.11f)]
    public void The_wheel_turns_in_one_direction_and_stops_at_its_goal(float frame) => Do(() =>
    {
        JUtils.Random.Seed(1);
        var goals = new int[4];
        var clickCount = 0;
        var stand = new WheelStand { PegPassed = () => clickCount++ };
        stand.Rest();
        stand.Face.IsTurning = true;
        for (var i = 0; i < 400; i++)
        {
            var finishCount = 0;
            var spin = new WheelComponent.Animation { OnFinish = () => finishCount++ };
            spin.Start(stand.Angle);
            spin.Advance(0);

            clickCount = 0;
            var distance = 0f;
            for (var previousAngle = stand.Angle; spin.b_running; previousAngle = spin.angle_current)
            {
                spin.Advance(frame);
                stand.Angle = spin.angle_current;
                // The angle may jump by whole turns when the wheel begins to settle.
                var turnedAngle = MathF.IEEERemainder(spin.angle_current - previousAngle, 360);
                Assert.True(turnedAngle <= .001f || frame > .1f, $"turned back by {turnedAngle} on its way to {spin.angle_goal}");
                Assert.InRange(spin.time, 0, 8);
                distance -= turnedAngle;
            }

            Assert.Equal(1, finishCount);
            Assert.True(
                frame > .1f || MathF.Abs(clickCount - distance / 30) < 1.01f,
                $"{clickCount} clicks on a way of {distance}");
            Assert.InRange(spin.angle_current - spin.angle_goal, 0, 1);
            goals[(int)(spin.angle_goal / 90) % 4]++;
        }
        Assert.All(goals, n => Assert.InRange(n, 70, 130));
    });

    [Fact]
    public void A_spin_announces_the_entry_under_the_pointer()
    {
        var face = ActiveWidgets<WheelFace>().Single();
        for (var round = 0; round < 3; round++)
        {
            stage.Tap(round == 0 ? "Wheel_btn_start" : "Wheel_btn_restart");
            stage.Run(1.5);
            Assert.False(IsOffered(stage, "common_btn_edit") || IsOffered(stage, "Wheel_btn_start"));
            Assert.True(stage.RunUntil(() => !face.IsTurning));
            var index = face.l_slices.FindIndex(s => face.Rotation / 360 % 1 <= s.to);
            Assert.Contains(Names[index], stage.Texts());
            stage.Run(1.7);
        }

        stage.Tap("common_btn_edit");
        stage.Run(1.2);
        Assert.Equal(0, face.Rotation);
        stage.Tap(NameFields[0]);
        stage.Type("!");
        Assert.Equal("Dim sum!", Names[0]);
    }

    [Fact]
    public void Wheels_that_were_not_edited_follow_the_language()
    {
        using var other = new Stage(new App());
        using var scope = other.Platform.Enter();
        (string Region, string Name, float Weight)[] visits =
            [("intl", "Dim sum", 1), ("hk", "飲茶", 4), ("tw", "港式飲茶", 4), ("intl", "Dim sum", 4)];
        foreach (var (region, name, weight) in visits)
        {
            user.regions.SaveLocale(region);
            user.menu.AddViewOnTop(UIView.Wheel, false, false);
            other.Run(1);
            var wheel = user.menu.Screen<WheelComponent>(UIView.Wheel);
            Assert.Equal((name, weight), (wheel.data[0].l_entries[0].name, wheel.data[0].l_entries[0].weight));

            // The second wheel is edited. In the first one, only a weight changes.
            wheel.data[0].l_entries[0].weight = 4;
            wheel.data[1].name = "Ours";
            user.data.wheel = Json.Write(wheel.data);
            user.menu.RemoveViewOnTop();
            other.Run(1);
        }
    }

    sealed class FakeGamepad : IMotion
    {
        public int Rumbles;
        public System.Numerics.Vector3? Gravity => null;
        public bool CanRumble { get; private set; }
        public void Open() => CanRumble = true;
        public void Rumble(int milliseconds) => Rumbles++;
        public void Dispose() { }
    }

    [Fact]
    public void The_gamepad_rumbles_while_pegs_pass()
    {
        var gamepad = new FakeGamepad();
        stage.Platform.Motion = gamepad;
        stage.Tap("Wheel_btn_start");
        stage.Run(1.5);
        Assert.True(gamepad.Rumbles > 5);

        Assert.True(stage.RunUntil(() => !ActiveWidgets<WheelFace>().Single().IsTurning));
        var rumbleCount = gamepad.Rumbles;
        stage.Run(1);
        Assert.Equal(rumbleCount, gamepad.Rumbles);
    }

    [Fact]
    public void Entries_can_be_added_and_removed_and_neighbours_differ_in_colour()
    {
        // A second tap at the same place doesn't delete the next entry.
        stage.Tap(RemoveButton(1));
        foreach (var pause in (double[])[.1, .5])
        {
            stage.Run(pause);
            stage.Tap(RemoveButton(1));
            Assert.Equal(["Dim sum", "Korean", "Thai", "Japanese", "Western"], Names);
        }
        stage.Run(.5);

        for (var count = 6; count <= 17; count++)
        {
            stage.Tap("Wheel_btn_add_entry");
            stage.Run(1);
            Assert.Equal(count, Names.Count);
            var colours = ActiveWidgets<WheelFace>().Single().l_slices.ConvertAll(s => s.color);
            Assert.All(colours.Zip([.. colours.Skip(1), colours[0]]), pair => Assert.NotEqual(pair.First, pair.Second));
        }
        // The name of a new entry is selected, so that typing replaces it.
        stage.Type("阿樂");
        Assert.Equal("阿樂", Names[^1]);

        Screen.wheel.l_entries.RemoveAll(e => e.name != "阿樂");
        Do(() => Screen.SetIndex(0));
        stage.Run(1);
        Assert.False(RemoveButton(0).Enabled);

        // A new entry can be removed immediately.
        stage.Tap("Wheel_btn_add_entry");
        stage.Tap(RemoveButton(1));
        stage.Run(1);
        Assert.Equal(["阿樂"], Names);
        Assert.Empty(stage.Errors);
    }

    [Fact]
    public void Changes_to_a_wheel_are_saved()
    {
        Reopen();
        Assert.Equal("", StoredWheels);

        stage.Tap("Wheel_btn_portion");
        stage.Run(.3);
        var slider = ActiveWidgets<Slider>()[1];
        stage.Drag(
            slider.ToWorld(new(-slider.Size.X / 2 + 22 + slider.ValueFraction * (slider.Size.X - 44), 0)),
            slider.ToWorld(new(slider.Size.X / 2, 0)));
        Reopen();
        Assert.Equal([1, 16, 1, 1, 1, 1], Screen.wheel.l_entries.Select(e => e.weight));

        // The third wheel can be opened immediately after the second one. It is kept if it was changed.
        stage.Tap(ActiveWidgets<IconButton>().Last(b => b.Icon == "next"));
        stage.Tap("Wheel_btn_add_page");
        stage.Run(.3);
        // Typing replaces the default name. After that, it continues where the player taps.
        stage.Tap(NameFields[2]);
        stage.Type("Pizza");
        stage.Tap(NameFields[1]);
        stage.Tap(NameFields[2]);
        stage.Type("!");
        Reopen();
        Assert.Equal((3, "Pizza!"), (Screen.data.Count, Screen.data[2].l_entries[2].name));
    }

    [Theory]
    [InlineData("null"), InlineData("[]"), InlineData("[null]"), InlineData("[{\"name\":"), InlineData("[{\"name\":\"x\",\"l_entries\":[]}]")]
    [InlineData("[{\"name\":\"x\",\"l_entries\":[{\"weight\":0.0,\"name\":\"y\"}]}]")]
    public void Invalid_saved_wheels_are_replaced_by_the_default_ones(string stored)
    {
        Do(() => user.menu.RemoveViewOnTop());
        stage.Run(1);
        StoredWheels = stored;
        Do(() => user.menu.AddViewOnTop(UIView.Wheel, false, false));
        stage.Run(1);
        Assert.Equal((2, 6, ""), (Screen.data.Count, Names.Count, StoredWheels));
    }
}
