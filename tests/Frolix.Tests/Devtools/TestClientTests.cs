using Frolix.Devtools.TestClient;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Tests.Devtools;

/// <summary>Plays whole games with the test client, which controls all players on one screen.</summary>
public sealed class TestClientTests
{
    /// <summary>Buttons that end a game early or go back.</summary>
    static readonly string[] AvoidedButtons = ["提前結束", "disconnect", "離開座位", "Pause", "Unpause", "timeout", "Answer wrong", "取消上警", "Back"];

    [Theory]
    [InlineData("werewolf", 1, Wolf.StatusID.wolf_end)]
    [InlineData("werewolf", 2, Wolf.StatusID.wolf_end)]
    [InlineData("sheriff", 1, Wolf.StatusID.wolf_end)]
    [InlineData("undercover", 1, Wolf.StatusID.spy_end)]
    [InlineData("moderated", 1, Wolf.StatusID.simple_end)]
    [InlineData("mastermind", 1, Wolf.StatusID.mastermind_end)]
    [InlineData("drawing", 1, Wolf.StatusID.draw_end)]
    [InlineData("telephone", 1, Wolf.StatusID.draw_phone_end)]
    public void A_whole_game_can_be_played_with_the_test_client(string game, int seed, Wolf.StatusID end)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = $"Dev/test-client-{game}" });
        var testClient = stage.Scene.Root.Tree().Select(o => o.Get<WolfTest_btns>()).OfType<WolfTest_btns>().First();
        var room = testClient.Clients[0].room;
        var players = game switch
        {
            "werewolf" or "sheriff" or "moderated" => 6,
            "undercover" => 5,
            "telephone" => 4,
            "drawing" => 3,
            _ => 2,
        };
        Assert.True(stage.RunUntil(() => room.d_players.Values.Count(player => player.ready) == players));

        string[] roles = game switch
        {
            "werewolf" => ["Oracle", "Witch"],
            "sheriff" => ["Oracle", "Elder"],
            "moderated" => ["Hunter"],
            _ => [],
        };
        foreach (var role in roles)
            stage.Tap(role);
        stage.Run(.2);
        stage.Tap("Start");

        var random = new Random(seed);
        for (var rounds = 0; room.roomStatus.status != end; rounds++)
        {
            Assert.True(rounds < 2000, string.Join(" | ", stage.Texts()));
            stage.Run(.5);
            for (var player = 0; player < players; player++)
                if (testClient.Clients[player].IsActionExpected)
                    TapSomething(stage, player, random);
        }
        stage.Run(.5);
        Assert.All(testClient.Clients, client => Assert.Equal(end, client.room.roomStatus.status));
    }

    [Fact]
    public void The_test_client_reports_a_wrong_room_type_and_sends_photos()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Dev/test-client-mastermind" });
        var testClient = stage.Scene.Root.Tree().Select(o => o.Get<WolfTest_btns>()).OfType<WolfTest_btns>().First();
        var host = testClient.Clients[0].room;
        Assert.True(stage.RunUntil(() => host.d_players.Count == 2));

        stage.Tap("seat_2");
        stage.Run(.1);
        stage.Tap("quit");
        stage.Run(.1);
        stage.Tap("join_draw");
        Assert.True(stage.RunUntil(() => stage.Texts().Contains("join failed: ROOM_TYPE_MISMATCH")));

        stage.Tap("Change");
        stage.Run(.1);
        stage.Tap("photo");
        stage.Run(.1);
        stage.Tap("join_mastermind");
        var guest = testClient.Clients[1].room.self_uid;
        Assert.True(stage.RunUntil(() => host.d_players.GetValueOrDefault(guest)?.profile_type == 1, 60));
        stage.Tap("seat_1");
        // Pictures are decoded in the background.
        Assert.True(stage.RunUntil(() => stage.Scene.Root.Tree().OfType<PlayerButton>().Any(ShowsPhoto), 60));

        static bool ShowsPhoto(PlayerButton player) =>
            player.IsActive && player.Tree().OfType<Avatar>().Any(avatar => avatar.Photo != null);
    }

    [Fact]
    public void The_test_client_accepts_pasted_invitations_and_new_names()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Dev/test-client-mastermind" });
        var testClient = stage.Scene.Root.Tree().Select(o => o.Get<WolfTest_btns>()).OfType<WolfTest_btns>().First();
        var host = testClient.Clients[0].room;
        Assert.True(stage.RunUntil(() => host.d_players.Count == 2));
        var guest = testClient.Clients[1].room;

        stage.Tap("share");
        stage.Tap("seat_2");
        stage.Run(.1);
        stage.Tap("quit");
        stage.Run(.1);

        Write("room", "999");
        Write("server", "nowhere");
        stage.Tap("room");
        stage.Press(Key.A, control: true);
        stage.Press(Key.V, control: true);
        Assert.Contains("invited to Mastermind", stage.Texts());
        stage.Tap("join_mastermind");
        Assert.True(stage.RunUntil(() => guest.ID == host.ID && host.d_players.Count == 2));

        stage.Run(.1);
        stage.Tap("profile");
        stage.Run(.1);
        Write("name", "Karen");
        stage.Press(Key.Enter);
        Assert.True(stage.RunUntil(() => host.d_players[guest.self_uid].name == "Karen"));

        void Write(string field, string text)
        {
            stage.Tap(field);
            stage.Press(Key.A, control: true);
            stage.Type(text);
        }
    }

    static void TapSomething(Stage stage, int player, Random random)
    {
        stage.Tap($"seat_{player + 1}");
        stage.Run(.05);
        Widget[] offers = [.. stage.Scene.Root.Tree().OfType<Widget>().Where(IsOffer)];
        var offer = offers.FirstOrDefault(widget => widget is PaperButton { Text: "Next" or "確定" })
            ?? offers[random.Next(offers.Length)];
        offer.FindUp<ScrollView>()!.Reveal(offer, animated: false);
        stage.Run(.05);
        stage.Tap(offer);
        stage.Run(.1);

        static bool IsOffer(Widget widget)
        {
            if (widget is not { IsActive: true, Tapped: not null })
                return false;
            return widget is PlayerButton
                || widget is PaperButton { Parent: UIGrid } button && !AvoidedButtons.Contains(button.Text);
        }
    }
}
