using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Tests.Shell;

/// <summary>Keys and taps only reach the layer on top.</summary>
public sealed class BackKeyTests
{
    static Stage Open(string sample)
    {
        var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = sample });
        stage.Run(4);
        return stage;
    }

    [Theory]
    [InlineData("MM_Lobby/rules", "Rules", "What shall we play?")]
    [InlineData("MM_Playing/ranking-3-players", "Code breakers", "I'm ready")]
    [InlineData("Dialog/plain", "OK", "")]
    public void Escape_closes_a_layer_before_its_screen(string sample, string textInLayer, string nextText)
    {
        using var stage = Open(sample);
        Assert.Contains(textInLayer, stage.Texts());
        stage.Press(Key.Escape);
        stage.Run(1.5);
        Assert.DoesNotContain(textInLayer, stage.Texts());
        Assert.DoesNotContain(nextText, stage.Texts());
        stage.Press(Key.Escape);
        stage.Run(1);
        if (nextText.Length > 0)
            Assert.Contains(nextText, stage.Texts());
    }

    [Theory]
    [InlineData("MM_Playing/ranking-3-players", "Code breakers")]
    [InlineData("RM_Playing/result", "All tiles counted")]
    public void A_repeated_back_key_closes_the_ranking_but_does_not_leave_the_result(string sample, string title)
    {
        using var stage = Open(sample);
        Assert.Contains(title, stage.Texts());
        stage.Press(Key.Escape);
        stage.Run(.7);
        stage.Press(Key.Escape);
        stage.Run(1);
        Assert.DoesNotContain(title, stage.Texts());
        Assert.Contains("Play again", stage.Texts());
    }

    /// <summary>The second tap or key press was meant for the page above, which has just closed.</summary>
    [Theory]
    [InlineData("Wolf_Playing/after-the-end", "Wolf_Playing_btn_note", false)]
    [InlineData("Wolf_Playing/after-the-end", "Wolf_Playing_btn_record", false)]
    [InlineData("Wolf_Lobby/full", "Wolf_btn_card_list", false)]
    [InlineData("Wolf_Lobby/full", "Wolf_btn_card_list", true)]
    [InlineData("Cover_Online_Result/civilians", "settings", true)]
    public void Closing_a_page_twice_does_not_leave_the_lobby_or_result_below(string sample, string page, bool usesKey)
    {
        using var stage = Open(sample);
        var texts = stage.Texts();
        var arrow = stage.Scene.Root.ActiveTree().OfType<TopBar>().Last().BackButton.WorldPosition;
        stage.Tap(stage.Find(page) ?? stage.Scene.Root.ActiveTree().OfType<IconButton>().Single(button => button.Icon == page));
        stage.Run(1.5);
        GoBack();
        GoBack();
        stage.Run(1);
        Assert.Equal(texts, stage.Texts());
        GoBack();
        stage.Run(1);
        Assert.NotEqual(texts, stage.Texts());

        void GoBack()
        {
            if (usesKey)
                stage.Press(Key.Escape);
            else
                stage.Tap(arrow);
            stage.Run(.7);
        }
    }

    /// <summary>
    /// The host is choosing another host, and a friend is below the button that closes the sheet.
    /// After the back key, the mouse may already rest on this friend.
    /// </summary>
    [Theory]
    [InlineData("help", false)]
    [InlineData("help", true)]
    [InlineData("settings", false)]
    [InlineData("settings", true)]
    public void A_second_tap_on_a_closed_sheet_has_no_effect_but_a_tap_after_the_back_key_counts(string sheet, bool usesKey)
    {
        const string hint = "Tap the player who should take over as host. Tap yourself to keep the job.";
        using var stage = Open("MM_Lobby/naming-a-host");
        stage.Tap(stage.Scene.Root.ActiveTree().OfType<IconButton>().Single(button => button.Icon == sheet));
        stage.Run(1.5);
        Assert.False(stage.Shows(hint));
        var closeButton = stage.Scene.Root.ActiveTree().OfType<SheetPanel>().Single().CloseButton.WorldPosition;
        if (usesKey)
            stage.Press(Key.Escape);
        else
            stage.Tap(closeButton);
        stage.Run(.6);
        Assert.True(stage.Shows(hint));
        stage.Tap(closeButton);
        Assert.Equal(!usesKey, stage.Shows(hint));
    }

    /// <summary>While the ranking is open, the back key doesn't press the arrow of the result, but taps do.</summary>
    [Fact]
    public void Closing_the_voice_menu_with_two_taps_does_not_leave_the_result_below_a_ranking()
    {
        using var stage = Open("MM_Playing/ranking-3-players");
        using (stage.Platform.Enter())
            user.remote_menu.Open();
        stage.Run(1);
        var arrow = stage.Scene.Root.ActiveTree().OfType<TopBar>().Last().BackButton.WorldPosition;
        for (var i = 0; i < 2; i++)
        {
            stage.Tap(arrow);
            stage.Run(.7);
        }
        Assert.Contains("Code breakers", stage.Texts());
    }

    [Theory]
    [InlineData("Dice/five")]
    [InlineData("Wheel/first-time")]
    public void A_screen_on_top_gets_all_taps_and_the_keyboard_focus(string sample)
    {
        using var stage = Open(sample);
        using var app = stage.Platform.Enter();
        var screen = stage.Scene.Root.ActiveTree().First(o => o.Name == sample.Split('/')[0]);
        for (var x = -1100; x <= 1100; x += 100)
            for (var y = -600; y <= 600; y += 100)
                Assert.True(IsInScreen(InputState.Find(stage.Scene, new(x, y))));
        for (var i = 0; i < 20; i++)
        {
            stage.Press(Key.Tab);
            Assert.True(IsInScreen(stage.Platform.Input.Focused));
        }

        bool IsInScreen(SceneObject? o)
        {
            while (o != null && o != screen)
                o = o.Parent;
            return o != null;
        }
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
    public void Only_the_upper_of_two_dialogs_reacts()
    {
        using var stage = Open("Dialog/plain");
        using var app = stage.Platform.Enter();
        Do(() => WolfJoinByDlinkComponent.Instance.Init("Join?", "40309", Wolf.GameID.mastermind, check: false));
        Do(() => user.menu.AddViewOnTop(UIView.Wolf_Join_Dlink, false, false));
        Do(() => user.dialog.Show("Something else", null));
        stage.Press(Key.Escape);
        stage.Run(1);
        Assert.Equal(UIView.Wolf_Join_Dlink, user.menu.currentViewEnum);

        // The open dialog is below the settings.
        // A new message moves it to the top, and then both are closed one after the other.
        Do(() => user.dialog.Show("First", null));
        Do(() => user.menu.AddViewOnTop(UIView.Settings, false, false));
        Do(() => user.dialog.Show("Second", null));
        stage.Tap("ok");
        stage.Run(1);
        Assert.Equal(UIView.Settings, user.menu.currentViewEnum);
        stage.Press(Key.Escape);
        stage.Run(1);
        Assert.Equal(UIView.Dialog, user.menu.currentViewEnum);
        stage.Tap("ok");

        void Do(Action action)
        {
            action();
            stage.Run(1);
        }
    }
}
