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

    string Stored
    {
        get => Do(() => user.data.wheel);
        set => Do(() => user.data.wheel = value);
    }

    /// <summary>Leaves the screen, and comes back.</summary>
    void Reopen()
    {
        Do(() => user.menu.RemoveViewOnTop());
        stage.Run(1);
        Do(() => user.menu.AddViewOnTop(UIView.Wheel, false, false));
        stage.Run(1);
    }

    List<T> All<T>() where T : Widget => [.. Screen.go_root!.Tree().OfType<T>().Where(w => w.IsActive)];

    List<string> Names => [.. Screen.wheel.l_entries.Select(e => e.name)];

    List<TextField> NameFields => [.. All<WheelComponent_Entry>().Select(row => row.Children.OfType<TextField>().Single())];

    IconButton Remove(int row) => All<WheelComponent_Entry>()[row].Children.OfType<IconButton>().Single();

    static bool IsOffered(Stage stage, string text) => stage.Find(text) is { IsActive: true } button && button.Alpha > 0;

    [Theory]
    [InlineData(1 / 60f), InlineData(1 / 144f), InlineData(.11f)]
    public void The_wheel_only_turns_on_and_settles_on_its_goal(float frame) => Do(() =>
    {
        JUtils.Random.Seed(1);
        var goals = new int[4];
        var clicks = 0;
        var stand = new WheelStand { PegPassed = () => clicks++ };
        stand.Rest();
        stand.Face.Turning = true;
        for (var i = 0; i < 400; i++)
        {
            var finished = 0;
            var spin = new WheelComponent.Animation { OnFinish = () => finished++ };
            spin.Start(stand.Angle);
            spin.Advance(0);

            clicks = 0;
            var way = 0f;
            for (var before = stand.Angle; spin.b_running; before = spin.angle_current)
            {
                spin.Advance(frame);
                stand.Angle = spin.angle_current;
                // The same place is counted from another turn when settling begins.
                var turned = MathF.IEEERemainder(spin.angle_current - before, 360);
                Assert.True(turned <= .001f || frame > .1f, $"turned back by {turned} on its way to {spin.angle_goal}");
                Assert.InRange(spin.time, 0, 8);
                way -= turned;
            }

            Assert.Equal(1, finished);
            Assert.True(frame > .1f || MathF.Abs(clicks - way / 30) < 1.01f, $"{clicks} clicks on a way of {way}");
            Assert.InRange(spin.angle_current - spin.angle_goal, 0, 1);
            goals[(int)(spin.angle_goal / 90) % 4]++;
        }
        Assert.All(goals, n => Assert.InRange(n, 70, 130));
    });

    [Fact]
    public void A_spin_announces_the_entry_under_the_pointer()
    {
        var face = All<WheelFace>().Single();
        for (var round = 0; round < 3; round++)
        {
            stage.Tap(round == 0 ? "Spin" : "Spin again");
            stage.Run(1.5);
            Assert.False(IsOffered(stage, "Edit") || IsOffered(stage, "Spin"));
            Assert.True(stage.RunUntil(() => !face.Turning));
            var under = face.l_slices.FindIndex(s => face.Rotation / 360 % 1 <= s.to);
            Assert.Contains(Names[under], stage.Texts());
            stage.Run(1.7);
        }

        stage.Tap("Edit");
        stage.Run(1.2);
        Assert.Equal(0, face.Rotation);
        stage.Tap(NameFields[0]);
        stage.Type("!");
        Assert.Equal("Dim sum!", Names[0]);
    }

    sealed class Pad : IMotion
    {
        public int Rumbles;
        public System.Numerics.Vector3? Gravity => null;
        public bool CanRumble { get; private set; }
        public void Open() => CanRumble = true;
        public void Rumble(int milliseconds) => Rumbles++;
        public void Dispose() { }
    }

    [Fact]
    public void The_pegs_are_felt_in_a_gamepad()
    {
        var pad = new Pad();
        stage.Platform.Motion = pad;
        stage.Tap("Spin");
        stage.Run(1.5);
        Assert.True(pad.Rumbles > 5);

        Assert.True(stage.RunUntil(() => !All<WheelFace>().Single().Turning));
        var felt = pad.Rumbles;
        stage.Run(1);
        Assert.Equal(felt, pad.Rumbles);
    }

    [Fact]
    public void Entries_come_and_go_and_neighbours_differ_in_colour()
    {
        // A double click deletes one.
        stage.Tap(Remove(1));
        stage.Run(.1);
        stage.Tap(Remove(1));
        Assert.Equal(["Dim sum", "Korean", "Thai", "Japanese", "Western"], Names);
        stage.Run(.5);

        for (var count = 6; count <= 17; count++)
        {
            stage.Tap("Add item");
            stage.Run(1);
            Assert.Equal(count, Names.Count);
            var colours = All<WheelFace>().Single().l_slices.ConvertAll(s => s.color);
            Assert.All(colours.Zip([.. colours.Skip(1), colours[0]]), pair => Assert.NotEqual(pair.First, pair.Second));
        }
        // The new entry's name is marked, so that typing replaces it.
        stage.Type("阿樂");
        Assert.Equal("阿樂", Names[^1]);

        Screen.wheel.l_entries.RemoveAll(e => e.name != "阿樂");
        Do(() => Screen.SetIndex(0));
        stage.Run(1);
        stage.Tap(Remove(0));
        Assert.Equal(["阿樂"], Names);

        // One may change one's mind at once.
        stage.Tap("Add item");
        stage.Tap(Remove(1));
        stage.Run(1);
        Assert.Equal(["阿樂"], Names);
        Assert.Empty(stage.Errors);
    }

    [Fact]
    public void What_was_changed_is_there_the_next_time()
    {
        Reopen();
        Assert.Equal("", Stored);

        stage.Tap("Chances");
        stage.Run(.3);
        var slider = All<Slider>()[1];
        stage.Drag(
            slider.ToWorld(new(-slider.Size.X / 2 + 22 + slider.Share * (slider.Size.X - 44), 0)),
            slider.ToWorld(new(slider.Size.X / 2, 0)));
        Reopen();
        Assert.Equal([1, 16, 1, 1, 1, 1], Screen.wheel.l_entries.Select(e => e.weight));

        // A third page can follow the second one at once, and stays when it was changed.
        stage.Tap(All<IconButton>().Last(b => b.Icon == "next"));
        stage.Tap("New wheel");
        stage.Run(.3);
        // Typing replaces what the app has written there, and then goes on where the player taps.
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
    public void Stored_wheels_that_cannot_be_shown_give_way_to_the_usual_ones(string stored)
    {
        Do(() => user.menu.RemoveViewOnTop());
        stage.Run(1);
        Stored = stored;
        Do(() => user.menu.AddViewOnTop(UIView.Wheel, false, false));
        stage.Run(1);
        Assert.Equal((2, 6, ""), (Screen.data.Count, Names.Count, Stored));
    }
}
