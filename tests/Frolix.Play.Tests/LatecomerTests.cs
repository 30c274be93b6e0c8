using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>Who comes while the others are at a game is let in as soon as that is possible.</summary>
public sealed class LatecomerTests() : OnlinePlay(4)
{
    const string AtTheDoor = "P3 is at the door and can come in when you're back in the lobby";
    const string WantedToComeIn = "P3 wanted to come in. Tell them that they can now";

    [Fact]
    public void Whoever_has_the_room_in_the_next_lobby_is_reminded_of_who_came_during_the_game()
    {
        var code = BeginGame();
        Knock(code);
        players.Until(() => Sees(0, AtTheDoor));

        players[0].Press(Key.Escape);
        Tap(0, "Leave");
        players.Until(() => Ask(1, room => room.isHost));
        BackToLobby(1);
        // Nobody can come to play before who is here is ready.
        players.Until(() => Sees(1, "Waiting for everyone to get ready"));
        Tap(2, Ready);
        players.Until(() => Sees(1, WantedToComeIn));
        Assert.False(Sees(2, WantedToComeIn));

        // Who has gone home isn't named all evening, and who comes while the host chooses is no earlier player.
        ToSettings(1);
        Tap(1, "Start");
        players.Until(() => Sees(2, "Guess 1 of 10"));
        BackToLobby(1);
        Tap(2, Ready);
        players.Until(() => Sees(1, "Everyone is ready. Go ahead"));

        ToSettings(1);
        Knock(code);
        Tap(1, "Start");
        players.Until(() => Sees(2, "Guess 1 of 10"));
        BackToLobby(1);
        Tap(2, Ready);
        players.Until(() => Sees(1, WantedToComeIn));

        // Who has been in and left again doesn't wait either.
        Join(3, code);
        players.Until(() => Sees(1, "Players: 3") && !Sees(1, WantedToComeIn));
        players.Run(1);
        players[3].Press(Key.Escape);
        Tap(3, "Leave");
        players.Until(() => Sees(1, "Everyone is ready. Go ahead"));
    }

    /// <summary>The server takes a while to notice, and what it sends meanwhile is lost.</summary>
    [Fact]
    public void Who_knocked_while_the_host_s_line_was_dead_is_not_forgotten()
    {
        var code = BeginGame();
        players.Hanging.Add(0);
        Knock(code);
        players.Stop(0);
        players.Until(() => Ask(1, room => room.isHost));
        BackToLobby(1);
        Tap(2, Ready);
        players.Until(() => Sees(1, WantedToComeIn));
    }

    /// <summary>Of the first three; returns the room's code.</summary>
    string BeginGame()
    {
        var code = Host(0);
        Join(1, code);
        Join(2, code);
        ToSettings(0);
        Tap(0, "Start");
        players.Until(() => Sees(2, "Guess 1 of 10"));
        return code;
    }

    void ToSettings(int host)
    {
        for (var player = 0; player < players.Count; player++)
            if (players.IsOn(player) && Sees(player, Ready))
                Tap(player, Ready);
        Tap(host, Next);
    }

    void BackToLobby(int host)
    {
        players.Do(host, () => user.room.EarlyEndGame());
        Tap(host, "Play again");
        players.Until(() => Sees(2, Ready));
    }

    void Knock(string code)
    {
        Tap(3, "Join a room");
        players[3].Type(code);
        players[3].Press(Key.Enter);
        Tap(3, "OK");
    }
}
