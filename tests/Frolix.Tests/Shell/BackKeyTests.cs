using Frolix.Engine;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Tests.Shell;

/// <summary>The back key closes what lies on top, and nothing else.</summary>
public sealed class BackKeyTests
{
    static Stage Open(string sample)
    {
        var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = sample });
        stage.Run(4);
        return stage;
    }

    [Theory]
    [InlineData("MM_Lobby/rules", "Rules", "Leave this room?")]
    [InlineData("MM_Playing/ranking-3-players", "Code breakers", "I'm ready")]
    [InlineData("Dialog/plain", "OK", "")]
    public void What_lies_over_a_screen_goes_before_the_screen(string sample, string over, string then)
    {
        using var stage = Open(sample);
        Assert.Contains(over, stage.Texts());
        stage.Press(Key.Escape);
        stage.Run(1);
        Assert.DoesNotContain(over, stage.Texts());
        Assert.DoesNotContain(then, stage.Texts());
        stage.Press(Key.Escape);
        stage.Run(1);
        if (then.Length > 0)
            Assert.Contains(then, stage.Texts());
    }

    [Fact]
    public void A_guest_whose_host_is_away_is_asked_before_leaving()
    {
        using var stage = Open("MM_Setting/host-away");
        using var app = stage.Platform.Enter();
        stage.Press(Key.Escape);
        stage.Run(1);
        Assert.Contains("Stay", stage.Texts());
        stage.Press(Key.Escape);
        stage.Run(1);
        Assert.DoesNotContain("Stay", stage.Texts());
        Assert.Equal(UIView.MM_Setting, user.menu.currentViewEnum);
    }

    [Fact]
    public void Of_two_dialogs_only_the_upper_one_answers()
    {
        using var stage = Open("Dialog/plain");
        using var app = stage.Platform.Enter();
        Do(() => WolfJoinByDlinkComponent.Instance.Init("Join?", "40309", Wolf.GameID.mastermind, check: false));
        Do(() => user.menu.AddViewOnTop(UIView.Wolf_Join_Dlink, false, false));
        Do(() => user.dialog.Show("Something else", null));
        stage.Press(Key.Escape);
        stage.Run(1);
        Assert.Equal(UIView.Wolf_Join_Dlink, user.menu.currentViewEnum);

        // The message is called for again while it lies below: it comes up, and both are closed one by one.
        Do(() => user.dialog.Show("First", null));
        Do(() => user.menu.AddViewOnTop(UIView.Settings, false, false));
        Do(() => user.dialog.Show("Second", null));
        stage.Tap("OK");
        stage.Run(1);
        Assert.Equal(UIView.Settings, user.menu.currentViewEnum);
        stage.Press(Key.Escape);
        stage.Run(1);
        Assert.Equal(UIView.Dialog, user.menu.currentViewEnum);
        stage.Tap("OK");

        void Do(Action action)
        {
            action();
            stage.Run(1);
        }
    }
}
