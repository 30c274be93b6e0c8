using Frolix.Engine;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Tests.Room;

public class JoinDialogTests
{
    [Fact]
    public void An_invitation_is_checked_then_joined_or_refused()
    {
        using var table = new Table();
        var host = table.OpenRoom(Wolf.GameID.mastermind)[0];
        var id = host.Room.ID;
        var stage = table.AddApp();
        using var app = stage.Platform.Enter();
        var refused = 0;

        Open("99999");
        Until(() => stage.Texts().Contains(user.loc("error_not_found")));
        Tap("common_btn_close");
        Assert.Equal(1, refused);

        // The player cancels during the join.
        Open(id);
        Until(() => stage.Find(user.loc("Wolf_Join_Dlink_btn_yes")) is { } yes && IsEnabled(yes));
        Tap("Wolf_Join_Dlink_btn_yes");
        stage.Tap(user.loc("Wolf_Join_Dlink_btn_no"));
        table.Run(3);
        Assert.Equal((2, true, 1), (refused, user.room.HasLeft(), host.Room.d_players.Count));

        // The same player is already in the room with another window.
        // That window stays connected, and the question here stays open.
        var other = table.Network.Connect(action => action());
        _ = other.ConnectAsync();
        table.Run();
        other.Request("join", [id, user.data.UID], _ => { });
        table.Run();
        Open(id);
        Until(() => stage.Find(user.loc("Wolf_Join_Dlink_btn_yes")) is { } yes && IsEnabled(yes));
        Tap("Wolf_Join_Dlink_btn_yes");
        Until(() => stage.Texts().Contains(user.loc("error_already_here"))
            && IsEnabled(stage.Find(user.loc("Wolf_Join_Dlink_btn_yes"))!));
        Assert.True(other.IsConnected);

        other.Close();
        Tap("Wolf_Join_Dlink_btn_yes");
        Until(() => !user.room.HasLeft() && Preferences.GetString("last_mm_room") == id);
        Assert.Equal((id, 2), (user.room.ID, refused));

        void Open(string room)
        {
            WolfJoinByDlinkComponent.Instance.Init("Come!", room, Wolf.GameID.mastermind, check: true, cancel: () => refused++);
            user.menu.AddViewOnTop(UIView.Wolf_Join_Dlink, false, false);
        }

        void Until(Func<bool> condition)
        {
            for (var i = 0; ; i++)
            {
                if (condition())
                    return;
                Assert.True(i < 600, string.Join(" | ", stage.Texts()));
                table.Run(0.02);
            }
        }

        void Tap(string key)
        {
            table.Run(0.5);
            stage.Tap(user.loc(key));
        }

        static bool IsEnabled(Widget button) => button is Frolix.Framework.Button { Enabled: true };
    }

    [Theory]
    [InlineData("[20:14] Anna: 18954\nCome on, we wait! :)", "18954")]
    [InlineData("Join room １８９５４ on Frolix:", "18954")]
    [InlineData("8點開始，房號32380", "32380")]
    [InlineData("房號32380，8點開始，帶5000元", "32380")]
    [InlineData("房號：１３２３８０。", "132380")]
    [InlineData("20:00 32380", "32380")]
    [InlineData("32380! Yes, 32380.", "32380")]
    [InlineData("房號18954滿了，改到32380", "32380")]
    [InlineData("房號32380，迷路請打0912-345678或0987654321", "32380")]
    [InlineData("Room 32380. Lost? Call 07700 900123, +44 7700 900123 or +852 9123 4567", "32380")]
    public void A_code_is_found_in_the_message_that_people_paste(string message, string code)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "MM_Main/code" });
        stage.Run(2);
        stage.Type("12345");
        stage.Platform.Clipboard.Text = message;
        stage.Press(Key.V, control: true);
        Assert.Equal(code, Typed(stage));
    }

    [Fact]
    public void A_code_may_be_typed_on_a_Chinese_keyboard()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "MM_Main/code" });
        stage.Run(2);
        foreach (var key in "房３2 ３，８0")
            stage.Type($"{key}");
        Assert.Equal("32380", Typed(stage));
    }

    static string Typed(Stage stage)
    {
        using var app = stage.Platform.Enter();
        return stage.Scene.Root.Tree().OfType<TextField>().Single(field => field.IsFocused).Text;
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Rejoining_always_reports_success_or_failure(bool exists)
    {
        using var table = new Table();
        var host = table.OpenRoom(Wolf.GameID.mastermind)[0];
        var stage = table.AddApp();
        using var app = stage.Platform.Enter();
        var news = new List<string>();
        var id = exists ? host.Room.ID : "99999";
        _ = WolfJoinByDlinkComponent.Instance.InitAuto(
            id, Wolf.GameID.mastermind,
            () => news.Add("fail"), r => news.Add($"{r.code}"));
        user.menu.AddViewOnTop(UIView.Wolf_Join_Dlink, false, false);
        table.Run(3);
        Assert.Equal([exists ? "OK" : "fail"], news);
        Assert.Equal(!exists, user.menu.HasView(UIView.Wolf_Join_Dlink));
    }
}
