using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Play.Tests;

/// <summary>After the result of a vote, players continue with the next vote, even if other players disconnect.</summary>
public sealed class UndercoverResultPlayTests() : OnlinePlay(5, "Cover_Online_Main/start")
{
    const string ResultText = "an innocent civilian. Oops", VoteButton = "Vote out";

    static readonly int[] Everybody = [0, 1, 2, 3, 4];

    [Fact]
    public void Players_see_the_result_of_a_vote_only_once()
    {
        players.KeepRooms();
        var code = Begin();
        var (first, second) = (Civilians[0], Civilians[1]);
        int[] alive = [.. Everybody.Except([first])];

        // A player who is offline during the count sees the same avatars as the others.
        VoteOut(first, Everybody, () => Disconnect(second, code));
        Assert.Equal(Faces(first), Faces(second));
        foreach (var player in alive)
            Tap(player, "Cover_Online_Playing_btn_result");
        players.Run(2);
        players[second].Tap(Uid(alive.First(player => player != second)));
        players.WaitUntil(() => Sees(second, VoteButton));

        // The host loses the connection for a moment. Then another player's computer sleeps for a minute.
        Disconnect(0, code);
        AssertNoResult(5);
        var sleeper = alive.Last(player => player != second);
        players[sleeper].Platform.ReportSleep(true);
        AssertNoResult(60);
        players[sleeper].Platform.ReportSleep(false);
        AssertNoResult(5);
        Assert.True(Sees(second, VoteButton));

        // The host's computer stops for good, and another player becomes the host.
        players.Stop(0);
        alive = [.. alive.Except([0])];
        AssertNoResult(10);

        // The server stops for a while.
        players.RestartServer(45);
        foreach (var player in alive)
            Tap(player, "Wolf_Join_Dlink_btn_yes");
        AssertNoResult(5);
        Assert.True(Sees(second, VoteButton));
        Tap(second, "common_btn_cancel");
        VoteOut(second, alive);

        void AssertNoResult(double seconds)
        {
            for (var elapsed = 0.0; elapsed < seconds; elapsed += .5)
            {
                players.Run(.5, frameTime: .05);
                foreach (var player in alive)
                    Assert.False(Sees(player, ResultText) || Sees(player, "Continue"), $"{player} sees the result again.");
            }
        }
    }

    /// <summary>The players sit together, so all of them hear each computer.</summary>
    [Fact]
    public void Each_verdict_is_heard_once_and_only_while_it_is_news()
    {
        var code = Begin();
        var (victim, sleeper) = (Civilians[0], Civilians[1]);
        int[] awake = [.. Everybody.Except([sleeper])];

        // The vote of a player whose computer sleeps counts, and the others see that.
        Vote(victim, sleeper);
        players[sleeper].Platform.ReportSleep(true);
        players.Run(1);
        Assert.True(Sees(0, "Votes: 1/5"));
        Assert.Equal("check", MarkOf(sleeper));

        VoteOut(victim, awake);
        Assert.Contains("alert", Listen(5));
        Disconnect(0, code);
        Assert.Empty(Listen(5));

        players[sleeper].Platform.ReportSleep(false);
        players.WaitUntil(() => Sees(sleeper, ResultText));
        Assert.Empty(Listen(5));

        // The others don't wait for the vote of a player who has left.
        foreach (var player in awake.Except([victim]))
            Tap(player, "Continue");
        players[sleeper].Press(Engine.Key.Escape);
        Tap(sleeper, "common_btn_leave");
        players.WaitUntil(() => Sees(0, "Votes: 0/3"));

        string MarkOf(int player) => players[0].Find(Uid(player))!.ActiveTree().OfType<Badge>().Single().Icon;
    }

    /// <summary>All effects that any computer begins to play.</summary>
    HashSet<string> Listen(double seconds)
    {
        HashSet<string> sounds = [];
        for (var elapsed = 0.0; elapsed < seconds; elapsed += .1)
        {
            players.Run();
            sounds.UnionWith(Everybody.SelectMany(player => players[player].PlayingSounds()).Where(sound => !sound.StartsWith("bgm")));
        }
        return sounds;
    }

    int[] Civilians => [.. Everybody[1..].Where(player => Ask(player, room => room.selfPlayerInfo.job) == Wolf.JobID.spy_civ)];

    /// <summary>Begins a game and gives each player a word. Returns the code of the room.</summary>
    string Begin()
    {
        var code = HostRoom(0);
        foreach (var player in Everybody[1..])
            Join(player, code);
        foreach (var player in Everybody)
            Tap(player, Ready);
        Tap(0, Next);
        Tap(0, "RoomSetting_btn_start");
        players.WaitUntil(() => Everybody.All(player => players[player].Find("card_4") != null));
        players.Run(2);

        foreach (var player in Everybody)
        {
            players[player].Tap($"card_{player}");
            players.WaitUntil(() => Sees(player, "Got it"));
        }
        foreach (var player in Everybody)
            Tap(player, "Cover_GetCard_btn_next");
        return code;
    }

    AvatarLook[] Faces(int player) =>
    [
        .. Everybody
            .SelectMany(tile => players[player].Find(Uid(tile))!.ActiveTree().OfType<Avatar>())
            .Select(avatar => avatar.Look),
    ];

    void VoteOut(int whom, int[] voters, Action? onVoted = null)
    {
        players.Run(2);
        foreach (var player in voters)
            Vote(player == whom ? voters.First(other => other != whom) : whom, player);
        players.Run(.5);
        onVoted?.Invoke();
        players.WaitUntil(() => voters.All(player => Sees(player, ResultText)), 45);
    }

    void Vote(int whom, int voter)
    {
        players[voter].Tap(Uid(whom));
        players.Run(.6);
        players[voter].Tap(VoteButton);
    }
}
