using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Play.Tests;

/// <summary>Lines blink all through an evening of undercover, and nobody loses what they have said, chosen or seen.</summary>
public sealed class UndercoverBlinkTests() : OnlinePlay(6, "Cover_Online_Main/start")
{
    static readonly int[] Everybody = [0, 1, 2, 3, 4, 5];

    const string Question = "You have lost the connection. Join your room again?";

    string code = "";

    [Fact]
    public void A_line_that_blinks_takes_nothing_back()
    {
        players.KeepRooms();
        Gather();

        // Who is ready stays so, whether the server hears of the dead line first or the player.
        Cut(1, code);
        Blink(2);
        players.Until(() => IsBack(1) && IsBack(2));
        players.Run(1);
        Assert.True(Sees(0, "Everyone is ready. Go ahead"));
        Assert.False(Sees(1, Ready) || Sees(2, Ready));

        // What the host has chosen stays, and a game for six is one for six.
        Tap(0, Next);
        players.Run(1);
        players[0].Tap(players[0].Scene.Root.ActiveTree().OfType<IconButton>().Single(button => button.Icon == "plus"));
        players.Until(() => Everybody.All(player => Undercover(player) == 2));
        Cut(3, code);
        players.Run(.5);
        Assert.Equal(2, Undercover(0));
        players.Until(() => IsBack(3));

        Tap(0, "Start");
        players.Until(() => Everybody.All(player => Sees(player, "Take a card, any card")));
        players.Run(2);

        // The server is away for so long that everybody is asked. The cards still lie there after it.
        players.KillServer(45);
        foreach (var player in Everybody)
            Tap(player, "Join");
        players.Until(() => Everybody.All(IsBack));
        players.Run(1);

        // A card that is taken meanwhile is gone from everybody's table.
        Cut(3, code);
        Take(4, 0);
        players.Until(() => IsBack(3));
        players.Run(2);
        Assert.Null(players[3].Find("card_0"));
        foreach (var (player, card) in (ReadOnlySpan<(int, int)>)[(0, 1), (1, 2), (2, 3), (3, 4), (5, 5)])
            Take(player, card);
        foreach (var player in Everybody)
            Tap(player, "Got it");
        players.Until(() => Everybody.All(player => Sees(player, "Hear everyone out, then tap a player to vote")));

        var spies = Ask(0, room => room.d_playerInfos.Values
            .Where(info => info.job == Wolf.JobID.spy_spy)
            .Select(info => info.uid).ToArray());
        Assert.Equal(2, spies.Length);
        int[] civilians = [.. Everybody.Where(player => !spies.Contains(Uid(player)))];

        VoteOut(Everybody, spies[0]);
        int[] alive = [.. Everybody.Where(player => Uid(player) != spies[0])];
        foreach (var player in alive)
            Tap(player, "Continue");
        VoteOut(alive, spies[1]);
        // The game is over, so nobody has to keep a straight face.
        players.Run(.5);
        Assert.DoesNotContain(Everybody, player => Sees(player, "You are out. Watch, and keep a straight face"));

        // The quickest is back in the lobby, and somebody looks once more at what the word was.
        var host = Everybody.Single(player => Ask(player, room => room.isHost));
        var late = civilians.First(player => player != host);
        if (alive.Contains(host))
            Tap(host, "Continue");
        Tap(host, "Play again");
        Tap(late, "My word");
        players.Until(() => Sees(late, Ask(late, room => room.settings.word_civ)));
        Tap(late, "Got it");

        // The result, whose time comes meanwhile, doesn't slide over a question.
        players.KillServer(45);
        players.Until(() => Sees(late, Question));
        Tap(late, "Join");
        players.Until(() => Sees(late, "The civilians win"));
        players.Run(1);

        // Once it is there it needs no server, and asks only whoever wants to go on.
        players.Network.Kill();
        players.Run(60, frame: .05);
        Assert.True(Sees(late, "The civilians win"));
        Tap(late, "Play again");
        Assert.True(Sees(late, Question));
        players.KillServer(0);
        Tap(late, "Join");
        players.Until(() => Sees(late, "Room code"), 20);
    }

    [Fact]
    public void Whose_line_blinks_as_the_host_deals_gets_a_word_too()
    {
        Gather();
        Tap(0, Next);
        players.Until(() => Sees(0, "Start"));
        players.Run(1);

        Cut(5, code);
        players[0].Tap("Start");
        players.Until(() => Sees(5, "Alone? Tap to look"));
        Tap(5, "My word");
        players.Until(() => Sees(5, Ask(5, room => room.settings.word_civ)));

        // Everybody else takes one of those that lie there, and waits for nobody.
        foreach (var player in Everybody[..5])
            Take(player, player);
        players.Until(() => Ask(0, room => room.roomStatus.state == Wolf.StateID.spy_vote));
    }

    void Gather()
    {
        code = Host(0);
        foreach (var player in Everybody[1..])
            Join(player, code);
        foreach (var player in Everybody)
            Tap(player, Ready);
        players.Until(() => Sees(0, "Everyone is ready. Go ahead"));
    }

    void VoteOut(int[] voters, string whom)
    {
        players.Run(2);
        foreach (var player in voters)
        {
            players[player].Tap(Uid(player) == whom ? Uid(voters.First(other => other != player)) : whom);
            players.Run(.6);
            players[player].Tap("Vote out");
        }
        players.Until(() => voters.All(player => Sees(player, "undercover all along")), 20);
    }

    /// <summary>The player's app finds that the room doesn't answer in time, and goes in again.</summary>
    void Blink(int player) => players.Do(player, () => user.menu.Wolf_Rejoin(user.menu.Wolf_Disconnected, _ => user.menu.Refresh()));

    bool IsBack(int player) => Ask(player, room => room.connected && !room.HasLeft()) && !Sees(player, "Taking you back to your room");

    int Undercover(int player) => Ask(player, room => room.settings.spies);

    void Take(int player, int card)
    {
        players[player].Tap($"card_{card}");
        players.Until(() => Sees(player, "Got it"));
    }
}
