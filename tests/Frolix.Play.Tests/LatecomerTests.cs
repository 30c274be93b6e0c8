using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>Players who try to join during a game can do so in the next lobby.</summary>
public sealed class LatecomerTests() : OnlinePlay(4)
{
    const string WaitingMessage = "P3 is at the door and can join when you're back in the lobby";
    const string MissedPlayerMessage = "P3 wanted to join. Tell them they can now";

    [Fact]
    public void The_next_host_is_reminded_of_players_who_tried_to_join_during_the_game()
    {
        var code = BeginGame();
        TryToJoin(code);
        players.WaitUntil(() => Sees(0, WaitingMessage));

        players[0].Press(Key.Escape);
        Tap(0, "common_btn_leave");
        players.WaitUntil(() => Ask(1, room => room.isHost));
        ReturnToLobby(1);
        // The reminder appears only when all present players are ready.
        players.WaitUntil(() => Sees(1, "Not everyone is ready yet"));
        Tap(2, Ready);
        players.WaitUntil(() => Sees(1, MissedPlayerMessage));
        Assert.False(Sees(2, MissedPlayerMessage));

        // The message isn't repeated after the next game.
        // It also appears for a player who tried to join while the host chose the settings.
        GoToSettings(1);
        Tap(1, "RoomSetting_btn_start");
        players.WaitUntil(() => Sees(2, "Guess 1 of 10"));
        ReturnToLobby(1);
        Tap(2, Ready);
        players.WaitUntil(() => Sees(1, "Everyone is ready. Go ahead"));

        GoToSettings(1);
        TryToJoin(code);
        Tap(1, "RoomSetting_btn_start");
        players.WaitUntil(() => Sees(2, "Guess 1 of 10"));
        ReturnToLobby(1);
        Tap(2, Ready);
        players.WaitUntil(() => Sees(1, MissedPlayerMessage));

        // A player who has joined and left again isn't mentioned any more.
        Join(3, code);
        players.WaitUntil(() => Sees(1, "Players: 3") && !Sees(1, MissedPlayerMessage));
        LeaveLobby(3);
        players.WaitUntil(() => Sees(1, "Everyone is ready. Go ahead"));
    }

    /// <summary>Until the server notices the lost connection, all messages to the host are lost.</summary>
    [Fact]
    public void Attempts_to_join_are_remembered_if_the_host_has_lost_the_connection()
    {
        var code = BeginGame();
        players.HangingPlayers.Add(0);
        TryToJoin(code);
        players.Stop(0);
        players.WaitUntil(() => Ask(1, room => room.isHost));
        ReturnToLobby(1);
        Tap(2, Ready);
        players.WaitUntil(() => Sees(1, MissedPlayerMessage));
    }

    /// <summary>Starts a game of the first three players. Returns the code of the room.</summary>
    string BeginGame()
    {
        var code = HostRoom(0);
        Join(1, code);
        Join(2, code);
        GoToSettings(0);
        Tap(0, "RoomSetting_btn_start");
        players.WaitUntil(() => Sees(2, "Guess 1 of 10"));
        return code;
    }

    void GoToSettings(int host)
    {
        for (var player = 0; player < players.Count; player++)
            if (players.IsOn(player) && Sees(player, Ready))
                Tap(player, Ready);
        Tap(host, Next);
    }

    void ReturnToLobby(int host)
    {
        players.Do(host, () => user.room.EarlyEndGame());
        Tap(host, "common_btn_again");
        players.WaitUntil(() => Sees(2, Ready));
    }

    void TryToJoin(string code)
    {
        Tap(3, "Main_btn_join");
        players[3].Type(code);
        players[3].Press(Key.Enter);
        Tap(3, "ok");
    }
}
