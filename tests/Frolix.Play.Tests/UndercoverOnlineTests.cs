using Frolix.Room;

namespace Frolix.Play.Tests;

/// <summary>Six players play undercover and lose their connections at the worst moments.</summary>
public sealed class UndercoverOnlineTests() : OnlinePlay(6, "Cover_Online_Main/start")
{
    const string VotePrompt = "Heard everyone? Tap a player to vote";

    static readonly int[] Everybody = [0, 1, 2, 3, 4, 5];

    [Fact]
    public void A_game_continues_if_players_drop_out_and_all_can_join_the_next_one()
    {
        var code = HostRoom(0);
        foreach (var player in Everybody[1..])
            Join(player, code);
        foreach (var player in Everybody)
            Tap(player, Ready);
        Start(0);

        TakeCards();
        var undercover = Ask(0, room => room.d_playerInfos.Values.Single(info => info.job == Wolf.JobID.spy_spy).uid);
        var spy = Everybody.Single(player => Uid(player) == undercover);
        int[] civilians = [.. Everybody.Where(player => player != spy)];
        var (one, two, three, four, five) = (civilians[0], civilians[1], civilians[2], civilians[3], civilians[4]);

        // A tie. The host loses the connection with the last vote of the run-off.
        VoteAll((spy, one), (four, one), (five, one), (one, spy), (two, spy), (three, spy));
        players.WaitUntil(() => Everybody.All(player => Sees(player, "It's a tie between")));
        // The result stays until the players continue.
        players.Run(60, frameTime: .1);
        CloseVoteResult(Everybody);
        players.WaitUntil(() => Everybody.All(player => Sees(player, "Run-off:")));

        players[five].Tap(Uid(one));
        VoteAll(Everybody.Where(player => player != five).Select(player => (player, player == one ? spy : one)).ToArray());
        players.Network.Break(code, Uid(0));
        players[five].Tap("Cover_Playing_btn_confirm");
        players.WaitUntil(() => Everybody.All(player => Sees(player, "an innocent civilian. Oops")), 20);
        players.WaitUntil(() => Sees(one, "You're out. Watch, and keep a straight face"));
        CloseVoteResult([.. Everybody.Except([one])]);

        // A player's computer sleeps during a whole vote. The others wait for a moment and then continue.
        players[five].Platform.ReportSleep(true);
        VoteAll((spy, three), (two, three), (four, three), (three, spy));
        players.WaitUntil(() => Sees(two, $"P{five} dropped out. Let's give them a moment"));
        players.Run(25);
        Assert.False(Sees(two, "Out goes"));
        players.WaitUntil(() => Sees(two, "an innocent civilian. Oops"), 20);
        players[five].Platform.ReportSleep(false);
        players.WaitUntil(() => Sees(five, "an innocent civilian. Oops"), 20);
        CloseVoteResult(spy, two, four, five);

        VoteAll((two, spy), (four, spy), (five, spy), (spy, two));
        players.WaitUntil(() => Everybody.All(player => Sees(player, "undercover all along")));
        CloseVoteResult(two, four, five);
        players.WaitUntil(() => Everybody.All(player => Sees(player, "The civilians win")));

        foreach (var player in Everybody[..^1])
            Tap(player, "common_btn_again");
        // Players who return with the back key aren't ready yet, because they may want to leave.
        players[5].Press(Engine.Key.Escape);
        Tap(5, Ready);
        Start(Everybody.First(player => Sees(player, Next)));
        TakeCards();
    }

    /// <summary>The host deals the cards when all players are ready.</summary>
    void Start(int host)
    {
        Tap(host, Next);
        players.WaitUntil(() => Everybody.All(player => Sees(player, "Civilians")));
        Tap(host, "RoomSetting_btn_start");
        players.WaitUntil(() => Everybody.All(player => Sees(player, "Take a card, any card")));
        players.Run(2);
    }

    /// <summary>Two players tap the same card, and only one of them gets it.</summary>
    void TakeCards()
    {
        players[1].Tap("card_0");
        players[2].Tap("card_0");
        players.WaitUntil(() => Sees(1, "Got it") || Sees(2, "Got it"));
        Assert.NotEqual(Sees(1, "Got it"), Sees(2, "Got it"));

        for (var card = 1; card < Everybody.Length; card++)
        {
            var player = Everybody.First(player => !Sees(player, "Got it"));
            players[player].Tap($"card_{card}");
            players.WaitUntil(() => Sees(player, "Got it"));
        }
        foreach (var player in Everybody)
            Tap(player, "Cover_GetCard_btn_next");
        players.WaitUntil(() => Everybody.All(player => Sees(player, VotePrompt)));
    }

    void VoteAll(params (int From, int For)[] votes)
    {
        players.Run(2);
        foreach (var (from, whom) in votes)
            players[from].Tap(Uid(whom));
        players.Run(.6);
        foreach (var (from, _) in votes)
            players[from].Tap("Cover_Playing_btn_confirm");
        players.Run(.5);
    }

    /// <summary>These players close the result of the vote.</summary>
    void CloseVoteResult(params int[] voters)
    {
        foreach (var player in voters)
            Tap(player, "Cover_Online_Playing_btn_result");
    }
}
