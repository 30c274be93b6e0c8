using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>Who comes while the others are at a game is let in as soon as that is possible.</summary>
public sealed class LatecomerTests() : OnlinePlay(4)
{
    const string WaitingMessage = "P3 is at the door and can come in when you're back in the lobby";
    const string MissedPlayerMessage = "P3 wanted to come in. Tell them that they can now";

    [Fact]
    public void The_next_host_is_reminded_of_players_who_tried_to_join_during_the_game()
    {
        var code = BeginGame();
        TryToJoin(code);
        players.WaitUntil(() => Sees(0, WaitingMessage));

        players[0].Press(Key.Escape);
        Tap(0, "Leave");
        players.WaitUntil(() => Ask(1, room => room.isHost));
        ReturnToLobby(1);
        // Nobody can come to play before who is here is ready.
        players.WaitUntil(() => Sees(1, "Waiting for everyone to get ready"));
        Tap(2, Ready);
        players.WaitUntil(() => Sees(1, MissedPlayerMessage));
        Assert.False(Sees(2, MissedPlayerMessage));

        // Who has gone home isn't named all evening, and who comes while the host chooses is no earlier player.
        GoToSettings(1);
        Tap(1, "Start");
        players.WaitUntil(() => Sees(2, "Guess 1 of 10"));
        ReturnToLobby(1);
        Tap(2, Ready);
        players.WaitUntil(() => Sees(1, "Everyone is ready. Go ahead"));

        GoToSettings(1);
        TryToJoin(code);
        Tap(1, "Start");
        players.WaitUntil(() => Sees(2, "Guess 1 of 10"));
        ReturnToLobby(1);
        Tap(2, Ready);
        players.WaitUntil(() => Sees(1, MissedPlayerMessage));

        // Who has been in and left again doesn't wait either.
        Join(3, code);
        players.WaitUntil(() => Sees(1, "Players: 3") && !Sees(1, MissedPlayerMessage));
        players.Run(1);
        players[3].Press(Key.Escape);
        Tap(3, "Leave");
        players.WaitUntil(() => Sees(1, "Everyone is ready. Go ahead"));
    }

    /// <summary>The server takes a while to notice, and what it sends meanwhile is lost.</summary>
    [Fact]
    public void Attempts_to_join_are_remembered_if_the_host_has_lost_the_connection()
    {
        var code = BeginGame();
        players.Hanging.Add(0);
        TryToJoin(code);
        players.Stop(0);
        players.WaitUntil(() => Ask(1, room => room.isHost));
        ReturnToLobby(1);
        Tap(2, Ready);
        players.WaitUntil(() => Sees(1, MissedPlayerMessage));
    }

    /// <summary>Of the first three; returns the room's code.</summary>
    string BeginGame()
    {
        var code = HostRoom(0);
        Join(1, code);
        Join(2, code);
        GoToSettings(0);
        Tap(0, "Start");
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
        Tap(host, "Play again");
        players.WaitUntil(() => Sees(2, Ready));
    }

    void TryToJoin(string code)
    {
        Tap(3, "Join a room");
        players[3].Type(code);
        players[3].Press(Key.Enter);
        Tap(3, "OK");
    }
}
