using System.Numerics;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Tests.Services;

public sealed class SmallServicesTests : ServiceStage
{
    [Fact]
    public void An_animation_runs_until_its_last_call_has_passed()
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
    public void The_background_rests_while_nobody_is_there()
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
    public void The_arrow_keys_tilt()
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

    sealed class Held : Frolix.Engine.IMotion
    {
        public Vector3? Gravity { get; set; }
        public int Rumbles;
        public bool CanRumble => true;
        public void Open() { }
        public void Rumble(int milliseconds) => Rumbles++;
        public void Dispose() { }
    }

    [Fact]
    public void Vibration_is_on_where_a_device_can_until_somebody_switches_it_off()
    {
        Frolix.Engine.Preferences.SetInt("vib", 1); // as older versions left it at every start
        var held = new Held();
        Stage.Platform.Motion = held;
        JUtils.Vibrate();
        Assert.Equal((true, 1), (user.data.vib, held.Rumbles));
        user.data.vib = false;
        JUtils.Vibrate_Long();
        Assert.Equal((false, 1), (user.data.vib, held.Rumbles));
        user.data.vib = true;
        Assert.Equal((true, 2), (user.data.vib, held.Rumbles));
    }

    [Theory]
    [InlineData("R.2 D.2 R.2 U.3 R.2", "DOWN RIGHT UP RIGHT")]
    [InlineData("R.2 D.08 -.1 D.08 R.2 U.2 R.2", "")] // too short, and between two positions
    [InlineData("U9 D1 R.2 D4 R.2", "DOWN RIGHT")] // lies on the table, is taken up, and put down again
    public void A_device_tilts_like_a_phone(string moves, string told)
    {
        var held = new Held();
        var seen = new List<AccelPos>();
        Stage.Platform.Motion = held;
        TiltSensor.Instance.OnChange += seen.Add;

        foreach (var move in moves.Split(' '))
        {
            held.Gravity = move[0] switch
            {
                'R' => new(0, -1, 0),
                'D' => new(0, -.6f, .8f),
                'U' => new(0, -.6f, -.8f),
                _ => new(0, -.87f, .4f),
            };
            Stage.Run(double.Parse(move[1..], System.Globalization.CultureInfo.InvariantCulture));
        }
        TiltSensor.Instance.OnChange -= seen.Add;
        Assert.Equal(told, string.Join(' ', seen));
    }

    [Fact]
    public void The_break_in_place_of_an_advert_ends_by_itself_and_the_music_goes_on()
    {
        var done = 0;
        AudioSet.playBGM("bgm");
        AdsController.ShowRewardOrInterAd(() => done++);
        Stage.Run(4.9);
        Assert.Equal((0, false), (done, user.audio.as_bgm.IsPlaying));
        Stage.Run(1);
        Assert.Equal((1, true), (done, user.audio.as_bgm.IsPlaying));
    }

    [Fact]
    public void An_address_that_nothing_can_show_is_copied_and_the_player_is_told()
    {
        Stage.Platform.OpenAddress("https://example.org/a");
        Assert.Equal("https://example.org/a", Stage.Platform.Clipboard.Text);
        Assert.Contains("No browser opened, so the link is copied instead.", Stage.Texts());
        Stage.Run(10);
        Stage.Platform.Browser = _ => true;
        Stage.Platform.OpenAddress("https://example.org/b");
        Assert.Equal("https://example.org/a", Stage.Platform.Clipboard.Text);
        Assert.Empty(Stage.Texts());
    }

    [Fact]
    public void A_link_waits_until_it_is_taken()
    {
        user.links.ReceiveLink("frolix://frolix/?room=ab");
        Assert.Equal("frolix://frolix/?room=ab", user.links.pendingDynamicLink);
        user.links.ConsumeDLink();
        Assert.Empty(user.links.pendingDynamicLink);
    }
}
