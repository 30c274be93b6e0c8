using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Play.Tests;

/// <summary>Undercover with many short disconnects, in which no player loses a choice or a card.</summary>
public sealed class UndercoverDisconnectTests() : OnlinePlay(6, "Cover_Online_Main/start")
{
    static readonly int[] Everybody = [0, 1, 2, 3, 4, 5];

    const string Question = "You've lost the connection. Join your room again?";

    string code = "";

    [Fact]
    public void Players_lose_nothing_in_a_short_disconnect()
    {
        players.KeepRooms();
        Gather();

        // Players stay ready, whether the server or the app notices the lost connection first.
        Disconnect(1, code);
        Rejoin(2);
        players.WaitUntil(() => IsBack(1) && IsBack(2));
        players.Run(1);
        Assert.True(Sees(0, "Everyone is ready. Go ahead"));
        Assert.False(Sees(1, Ready) || Sees(2, Ready));

        // The settings of the host are kept, and a missing player still counts.
        Tap(0, Next);
        players.Run(1);
        players[0].Tap(players[0].Scene.Root.ActiveTree().OfType<IconButton>().Single(button => button.Icon == "plus"));
        players.WaitUntil(() => Everybody.All(player => UndercoverCount(player) == 2));
        Disconnect(3, code);
        players.Run(.5);
        Assert.Equal(2, UndercoverCount(0));
        players.WaitUntil(() => IsBack(3));

        Tap(0, "RoomSetting_btn_start");
        players.WaitUntil(() => Everybody.All(player => Sees(player, "Take a card, any card")));
        players.Run(2);

        // The server is away for so long that all players are asked whether to return. The cards are still on the table.
        players.RestartServer(45);
        foreach (var player in Everybody)
            Tap(player, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Everybody.All(IsBack));
        players.Run(1);

        // A card that was taken during the disconnect is missing on all tables.
        Disconnect(3, code);
        TakeCard(4, 0);
        players.WaitUntil(() => IsBack(3));
        players.Run(2);
        Assert.Null(players[3].Find("card_0"));
        foreach (var (player, card) in (ReadOnlySpan<(int, int)>)[(0, 1), (1, 2), (2, 3), (3, 4), (5, 5)])
            TakeCard(player, card);
        foreach (var player in Everybody)
            Tap(player, "Cover_GetCard_btn_next");
        players.WaitUntil(() => Everybody.All(player => Sees(player, "Heard everyone? Tap a player to vote")));

        var spies = Ask(0, room => room.d_playerInfos.Values
            .Where(info => info.job == Wolf.JobID.spy_spy)
            .Select(info => info.uid).ToArray());
        Assert.Equal(2, spies.Length);
        int[] civilians = [.. Everybody.Where(player => !spies.Contains(Uid(player)))];

        VoteOut(Everybody, spies[0]);
        int[] alive = [.. Everybody.Where(player => Uid(player) != spies[0])];
        foreach (var player in alive)
            Tap(player, "Cover_Online_Playing_btn_result");
        VoteOut(alive, spies[1]);
        // The game is over, so the hint for players who are out isn't shown.
        players.Run(.5);
        Assert.DoesNotContain(Everybody, player => Sees(player, "You're out. Watch, and keep a straight face"));

        // The host is already back in the lobby, while another player looks at the word again.
        var host = Everybody.Single(player => Ask(player, room => room.isHost));
        var latePlayer = civilians.First(player => player != host);
        if (alive.Contains(host))
            Tap(host, "Continue");
        Tap(host, "common_btn_again");
        Tap(latePlayer, "Cover_Online_Playing_btn_card");
        players.WaitUntil(() => Sees(latePlayer, Ask(latePlayer, room => room.settings.word_civ)));
        Tap(latePlayer, "Cover_GetCard_btn_next");

        // The result of the last vote stays open too.
        players.RestartServer(45);
        Tap(latePlayer, "Continue");
        players.WaitUntil(() => Sees(latePlayer, "The civilians win"));
        players.Run(1);

        // The result stays open without the server. Only a player who wants to continue is asked to reconnect.
        players.Network.KillServer();
        players.Run(60, frameTime: .05);
        Assert.True(Sees(latePlayer, "The civilians win"));
        Tap(latePlayer, "common_btn_again");
        Assert.True(Sees(latePlayer, Question));
        players.RestartServer(0);
        Tap(latePlayer, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(latePlayer, "Room code"), 20);
    }

    [Fact]
    public void A_player_who_is_disconnected_during_the_deal_still_gets_a_word()
    {
        Gather();
        Tap(0, Next);
        players.WaitUntil(() => Sees(0, "Start"));
        players.Run(1);

        Disconnect(5, code);
        players[0].Tap("RoomSetting_btn_start");
        players.WaitUntil(() => Sees(5, "Alone? Tap to look"));
        Tap(5, "Cover_Online_Playing_btn_card");
        players.WaitUntil(() => Sees(5, Ask(5, room => room.settings.word_civ)));

        // The other players choose from the remaining cards and don't have to wait.
        foreach (var player in Everybody[..5])
            TakeCard(player, player);
        players.WaitUntil(() => Ask(0, room => room.roomStatus.state == Wolf.StateID.spy_vote));
    }

    void Gather()
    {
        code = HostRoom(0);
        foreach (var player in Everybody[1..])
            Join(player, code);
        foreach (var player in Everybody)
            Tap(player, Ready);
        players.WaitUntil(() => Sees(0, "Everyone is ready. Go ahead"));
    }

    void VoteOut(int[] voters, string uid)
    {
        players.Run(2);
        foreach (var player in voters)
        {
            players[player].Tap(Uid(player) == uid ? Uid(voters.First(other => other != player)) : uid);
            players.Run(.6);
            players[player].Tap("Cover_Playing_btn_confirm");
        }
        players.WaitUntil(() => voters.All(player => Sees(player, "undercover all along")), 20);
    }

    /// <summary>Simulates that the app gets no answer in time and enters the room again.</summary>
    void Rejoin(int player) =>
        players.Do(player, () => user.menu.Wolf_Rejoin(user.menu.Wolf_Disconnected, _ => user.menu.Refresh()));

    bool IsBack(int player) =>
        Ask(player, room => room.connected && !room.HasLeft()) && !Sees(player, "Taking you back to your room");

    int UndercoverCount(int player) => Ask(player, room => room.settings.spies);

    void TakeCard(int player, int card)
    {
        players[player].Tap($"card_{card}");
        players.WaitUntil(() => Sees(player, "Got it"));
    }
}
