using System.Numerics;
using Frolix.Services;

namespace Frolix.Tests.Services;

public sealed class SmallServicesTests : ServiceStage
{
    [Fact]
    public void An_animation_that_is_added_again_runs_longer()
    {
        user.frame.AddAnimation("flip", 2);
        Stage.Run(1);
        user.frame.AddAnimation("flip", 2);
        Stage.Run(1.5);
        Assert.Contains("flip", user.frame.animations);
        Stage.Run(1);
        Assert.Empty(user.frame.animations);
    }

    [Fact]
    public void The_background_animation_stops_after_a_minute_without_input()
    {
        var moving = new Moving();
        Stage.Scene.Root.Add(new Frolix.Engine.SceneObject
        {
            Components = [new BGController { bgAnimations = { moving } }, moving],
        });
        Stage.Run(50);
        Assert.True(moving.Enabled);
        Stage.Run(20);
        Assert.False(moving.Enabled);
        Stage.Tap(Vector2.Zero);
        Assert.True(moving.Enabled);
    }

    sealed class Moving : Frolix.Engine.Component;

    [Fact]
    public void The_arrow_keys_replace_the_tilt_sensor()
    {
        var seen = new List<AccelPos>();
        TiltSensor.Instance.OnChange += seen.Add;
        Stage.Press(Frolix.Engine.Key.Down);
        Stage.Run(.1);
        Stage.Press(Frolix.Engine.Key.Up);
        Assert.Equal(AccelPos.UP, TiltSensor.Instance.current);
        Stage.Run(.1);
        TiltSensor.Instance.OnChange -= seen.Add;
        Assert.Equal([AccelPos.DOWN, AccelPos.RIGHT, AccelPos.UP, AccelPos.RIGHT], seen);
    }

    sealed class FakeMotion : Frolix.Engine.IMotion
    {
        public Vector3? Gravity { get; set; }
        public bool CanRumble => true;
        public void Open() { }
        public void Rumble(int milliseconds) { }
        public void Dispose() { }
    }

    [Theory]
    [InlineData("R.2 D.2 R.2 U.3 R.2", "DOWN RIGHT UP RIGHT")]
    [InlineData("R.2 D.08 -.1 D.08 R.2 U.2 R.2", "")] // too short, and between two positions
    [InlineData("U9 D1 R.2 D4 R.2", "DOWN RIGHT")] // is on the table, is picked up, and is put down again
    public void The_direction_of_gravity_decides_how_a_device_is_tilted(string moves, string expected)
    {
        var motion = new FakeMotion();
        var seen = new List<AccelPos>();
        Stage.Platform.Motion = motion;
        TiltSensor.Instance.OnChange += seen.Add;

        foreach (var move in moves.Split(' '))
        {
            motion.Gravity = move[0] switch
            {
                'R' => new(0, -1, 0),
                'D' => new(0, -.6f, .8f),
                'U' => new(0, -.6f, -.8f),
                _ => new(0, -.87f, .4f),
            };
            Stage.Run(double.Parse(move[1..], System.Globalization.CultureInfo.InvariantCulture));
        }
        TiltSensor.Instance.OnChange -= seen.Add;
        Assert.Equal(expected, string.Join(' ', seen));
    }

    [Fact]
    public void A_link_is_copied_if_no_browser_opens()
    {
        Stage.Platform.OpenAddress("https://example.org/a");
        Assert.Equal("https://example.org/a", Stage.Platform.Clipboard.Text);
        Assert.Contains("No browser opened, so we copied the link instead.", Stage.Texts());
        Stage.Run(10);
        Stage.Platform.TryOpenInBrowser = _ => true;
        Stage.Platform.OpenAddress("https://example.org/b");
        Assert.Equal("https://example.org/a", Stage.Platform.Clipboard.Text);
        Assert.Empty(Stage.Texts());
    }

    [Fact]
    public void A_received_link_is_kept_until_it_is_used()
    {
        user.links.ReceiveLink("frolix://frolix/?room=ab");
        Assert.Equal("frolix://frolix/?room=ab", user.links.pendingDynamicLink);
        user.links.ConsumeDLink();
        Assert.Empty(user.links.pendingDynamicLink);
    }
}
