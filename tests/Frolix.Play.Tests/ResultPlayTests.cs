using Frolix.Engine;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Play.Tests;

/// <summary>From one game to the next: some are impatient, some still look at the result, and some have lost their line.</summary>
public sealed class ResultPlayTests
{
    const string Undercover = "Cover_Online_Main/start", Tiles = "RM_Main/start", Drawing = "Draw_Main/start", Telephone = "Draw_Main/telephone", Mastermind = "MM_Main/start",
        LostLine = "You have lost the connection. Join your room again?";

    [Theory]
    [InlineData(Undercover)]
    [InlineData(Tiles)]
    [InlineData(Drawing)]
    [InlineData(Telephone)]
    public void A_result_stays_until_half_of_the_room_is_ready(string game)
    {
        using var friends = new Friends(game, 5);
        friends.PlayToResult();
        friends.GoHome(0);
        friends.PlayAgain(1);
        friends.PlayAgain(2);
        friends.Run(40);
        // Without one of them the two who are ready would be half of the room.
        friends.Blink(0);
        friends.Run(5);
        Assert.All((int[])[3, 4], player => Assert.True(friends.IsAtResult(player) && !friends.WasCalled(player)));

        friends.BeReady(0);
        friends.Run(4);
        Assert.All((int[])[3, 4], player => Assert.True(friends.IsAtResult(player) && friends.WasCalled(player)));
        friends.Run(24);
        Assert.All((int[])[3, 4], player => Assert.True(friends.IsAtResult(player)));
        friends.Run(5);
        Assert.All((int[])[3, 4], player => Assert.False(friends.IsAtResult(player)));
        friends.Begin();
    }

    /// <summary>One of them has no network for a minute, in which the others may even begin the next game.</summary>
    [Theory]
    [InlineData(Undercover, true)]
    [InlineData(Tiles, true)]
    [InlineData(Drawing, false)]
    [InlineData(Telephone, false)]
    [InlineData(Mastermind, true)]
    public void Who_loses_the_line_at_a_result_looks_on_and_is_back_for_the_next_game(string game, bool othersPlayOn)
    {
        using var friends = new Friends(game, 4);
        friends.PlayToResult();
        var before = friends.Texts(3);
        friends.CutOff(3);
        friends.Run(35);
        if (othersPlayOn)
        {
            for (var player = 0; player < 3; player++)
                friends.PlayAgain(player);
            friends.Begin(0, 1, 2);
        }
        friends.Run(25);
        Assert.Equal(before, friends.Texts(3));
        friends.Reconnect(3);
        friends.Run(20);
        if (othersPlayOn)
        {
            Assert.Equal(before, friends.Texts(3));
            Assert.Equal(1, friends.Knocks);
            // Who asks for the next game before its time is still looked for.
            friends.Leave(3, LostLine);
            friends.Tap(3, "Join", "OK");
            friends.Tap(3, "OK", "Play again");
            friends.End();
        }
        for (var player = 0; player < 3; player++)
            friends.PlayAgain(player);
        friends.Run(40);
        friends.Begin();
    }

    /// <summary>An app takes some seconds to notice that its line is dead. Else the others are never told that half of the room waits.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Play_again_counts_also_when_the_line_was_dead_in_that_moment(bool hostIsBack)
    {
        using var friends = new Friends(Tiles, 3);
        friends.PlayToResult();
        if (hostIsBack)
            friends.GoHome(0);
        friends.PlayAgainInVain(1);
        friends.Run(8);
        Assert.True(friends.IsReady(1));
    }

    [Fact]
    public void Who_inherits_the_room_at_the_winners_has_nobody_to_go_on_without()
    {
        using var friends = new Friends(Drawing, 2);
        friends.PlayToResult();
        friends.GoHome(0);
        friends.Leave(0, "What shall we play?");
        friends.Run(15);
        Assert.True(friends.IsAtResult(1));
        Assert.DoesNotContain("Continue", friends.Texts(1));
    }

    [Theory]
    [InlineData(Undercover)]
    [InlineData(Telephone)]
    public void The_way_from_a_result_to_the_lobby_outlives_the_server_and_an_invitation(string game)
    {
        using var friends = new Friends(game, 3, keepsRooms: true);
        friends.PlayToResult();
        friends.KillServer();
        friends.Run(30);
        friends.DeclineInvitation(1);
        friends.Leave(1, LostLine);
        friends.StartServer();
        friends.Tap(1, "Join", "I'm ready");
    }

    /// <summary>The server dies when everything is on every device, but not yet told. When it is back, it knows nothing of the room.</summary>
    [Theory]
    [InlineData(Telephone, false)]
    [InlineData(Telephone, true)]
    [InlineData(Undercover, false)]
    [InlineData(Undercover, true)]
    public void What_is_whole_is_still_told_when_the_room_is_gone(string game, bool serverComesBack)
    {
        using var friends = new Friends(game, 3);
        friends.PlayToLastPage();
        friends.KillServer();
        friends.Run(1);
        if (serverComesBack)
            friends.StartServer();
        friends.Run(7);
        for (var player = 0; player < 3; player++)
        {
            if (!serverComesBack)
                friends.StayAway(player);
            friends.Run(3);
            Assert.True(friends.IsAtResult(player));
            Assert.All((string[])["P0", "P1", "P2"], name => Assert.Contains(name, friends.Texts(player)));
        }
    }

    /// <summary>A window that is being moved, or a lid that was shut for a moment: the line holds, and everything arrives at once.</summary>
    [Theory]
    [InlineData(Undercover)]
    [InlineData(Tiles)]
    public void Whose_app_stood_still_while_the_others_went_back_to_the_lobby_still_sees_how_the_game_ended(string game)
    {
        using var friends = new Friends(game, 3);
        friends.EndWithout(2);
        friends.Run(40);
        Assert.True(friends.IsAtResult(2), string.Join(" | ", friends.Texts(2)));
        Assert.All((string[])["P0", "P1", "P2"], name => Assert.Contains(name, friends.Texts(2)));
    }

    /// <summary>What the host's device does on a dead line is lost, also the game's end: the others play on.</summary>
    [Theory]
    [InlineData(Undercover)]
    [InlineData(Tiles)]
    [InlineData(Drawing)]
    [InlineData(Telephone)]
    [InlineData(Mastermind)]
    public void Whose_line_was_dead_when_the_game_ended_for_them_alone_plays_on_with_the_others(string game)
    {
        using var friends = new Friends(game, 3);
        friends.EndAlone(0);
        friends.Run(30);
        if (friends.IsAtResult(0))
            friends.PlayAgain(0);
        friends.Run(3);
        Assert.False(friends.IsAtResult(0), string.Join(" | ", friends.Texts(0)));
    }

    /// <summary>Their device had ended the game on a dead line. The next host does so as soon as they are back.</summary>
    [Fact]
    public void Who_comes_to_the_album_twice_in_a_moment_sees_its_pages()
    {
        using var friends = new Friends(Telephone, 3);
        friends.EndAlone(0);
        friends.EndAgain(0);
        friends.Run(15);
        Assert.DoesNotContain("Gluing in the pictures", friends.Texts(0));
    }

    /// <summary>The way back has begun before the result was there.</summary>
    [Fact]
    public void A_lid_that_is_shut_again_and_again_leaves_nothing_over_the_result()
    {
        using var friends = new Friends(Undercover, 3);
        friends.PlayToLastPage();
        friends.Sleep(2, 35);
        friends.KillServer();
        friends.Sleep(2, 5);
        friends.Run(30);
        Assert.True(friends.IsAtResult(2));
    }

    sealed class Friends : OnlinePlay
    {
        readonly string game;
        readonly HashSet<int> called = [];
        string code = "";

        /// <param name="keepsRooms">They outlive their server.</param>
        public Friends(string game, int count, bool keepsRooms = false) : base(count, game)
        {
            this.game = game;
            if (keepsRooms)
                players.KeepRooms();
            players.Network.Address = players.Ask(0, () => user.envars.ServerIP);
            players.Do(0, () => user.room.OnPlayerEvent += e => Knocks += e.uid == Uid(count - 1) ? 1 : 0);
        }

        public int Knocks { get; private set; }

        int[] Everybody => [.. Enumerable.Range(0, players.Count)];

        int HostNow => Everybody.First(player => Ask(player, room => room.isHost && room.connected && !room.HasLeft()));

        public void PlayToResult()
        {
            Meet();
            End();
        }

        /// <summary>The first chain is being told, or the last votes are being counted.</summary>
        public void PlayToLastPage()
        {
            Meet();
            if (game == Telephone)
            {
                players.Do(0, () => user.room.EarlyEndGame());
                Run(3);
                Tap(0, "Open album");
                Run(2);
                return;
            }
            foreach (var player in Everybody)
                players[player].Tap(Uid(player == 0 ? 1 : 0));
            Run(1);
            foreach (var player in Everybody)
                players[player].Tap("Vote out");
            players.Until(() => Everybody.All(player => Ask(player, room => room.roomStatus.status == Wolf.StatusID.spy_end)));
            Run(1);
        }

        /// <summary>This player's app stands still from just before the end until the host is back in the lobby.</summary>
        public void EndWithout(int player)
        {
            Meet();
            if (game == Undercover)
            {
                foreach (var voter in Everybody)
                    players[voter].Tap(Uid(voter == 0 ? 1 : 0));
                Run(1);
                foreach (var voter in Everybody.OrderBy(voter => voter != player))
                {
                    players[voter].Tap("Vote out");
                    Run(.5);
                    players.Hanging.Add(player);
                }
            }
            else
            {
                players.Hanging.Add(player);
                players.Do(0, () => user.room.EarlyEndGame());
            }
            for (var passed = 0; !IsAtResult(0) && passed < 12; passed++)
            {
                Run(1);
                if (Sees(0, "Continue"))
                    players[0].Tap("Continue");
            }
            PlayAgain(0);
            players.Until(() => Ask(0, room => room.roomStatus.status == Wolf.StatusID.waiting));
            players.Hanging.Clear();
        }

        /// <summary>The host's device ends the game, but its line has broken, and nobody hears of it.</summary>
        public void EndAlone(int host)
        {
            Meet();
            players.Do(host, () => user.room.EarlyEndGame());
            Cut(host, code);
        }

        /// <summary>The others end the game in the moment in which this player is back in it.</summary>
        public void EndAgain(int player)
        {
            players.Until(() => Ask(player, room => !room.HasLeft() && room.roomStatus.status == Wolf.StatusID.playing));
            players.Run(.1);
            var host = HostNow;
            players.Do(host, () => user.room.EarlyEndGame());
            Tap(host, "Open album");
        }

        void Meet()
        {
            code = Host(0);
            foreach (var player in Everybody[1..])
                Join(player, code);
            Begin();
        }

        public void Sleep(int player, double seconds)
        {
            players[player].Platform.Suspend(true);
            Run(seconds);
            players[player].Platform.Suspend(false);
        }

        public void KillServer() => players.Network.Kill();

        public void StartServer() => players.KillServer(0);

        /// <summary>A friend calls back into the room.</summary>
        public void DeclineInvitation(int player)
        {
            players.Do(player, () => user.links.ReceiveLink(new Invitation(user.data.lastJoinedRoomGame, code, "P0").ToLink("")));
            Tap(player, "Not now");
            Run(1);
        }

        /// <param name="goal">What is read there.</param>
        public void Leave(int player, string goal)
        {
            for (var steps = 0; !Sees(player, goal); Run(1))
            {
                Assert.True(++steps < 9, $"{string.Join(" | ", Texts(player))} is not {goal}.");
                if (Sees(player, "Leave"))
                    Tap(player, "Leave");
                else
                    players[player].Press(Key.Escape);
            }
        }

        /// <param name="answer">What is read then.</param>
        public void Tap(int player, string text, string answer)
        {
            Tap(player, text);
            players.Until(() => Sees(player, answer));
        }

        /// <summary>Doesn't wait for the way back, and doesn't want to be asked again.</summary>
        public void StayAway(int player)
        {
            Assert.False(IsAtResult(player));
            Tap(player, "Not now");
            players.Until(() => Sees(player, LostLine));
            Tap(player, "Not now");
        }

        /// <summary>All of these and nobody else begin a game.</summary>
        public void Begin(params int[] crew)
        {
            crew = crew.Length > 0 ? crew : Everybody;
            players.Until(() => crew.All(player => Sees(player, Ready) || Sees(player, "Not yet")));
            foreach (var player in crew.Where(player => Sees(player, Ready)))
                Tap(player, Ready);
            Tap(HostNow, Next);
            Tap(HostNow, "Start");
            players.Until(() => crew.All(player => Ask(player, room => room.roomStatus.status == Wolf.StatusID.playing && room.d_playerInfos.Count == crew.Length)));
            Run(3);
            if (game != Undercover)
                return;
            foreach (var player in crew)
            {
                players[player].Tap($"card_{player}");
                Tap(player, "Got it");
            }
            Run(2);
        }

        /// <summary>The host ends the game, and all see the result.</summary>
        public void End()
        {
            var (host, crew) = (HostNow, Everybody.Where(player => Ask(player, room => room.IsInGame)).ToArray());
            players.Do(host, () => user.room.EarlyEndGame());
            if (game == Telephone)
            {
                Tap(host, "Open album");
                for (var chain = 1; chain < crew.Length; chain++)
                {
                    players.Until(() => Sees(host, "Next chain"), 60);
                    Tap(host, "Next chain");
                }
            }
            players.Until(() => crew.All(IsAtResult), 60);
            Run(6);
        }

        public bool IsAtResult(int player) => Sees(player, "Play again") || Sees(player, "See gallery");

        public void PlayAgain(int player)
        {
            if (Sees(player, "See gallery"))
                Tap(player, "See gallery");
            if (IsAtResult(player))
                Tap(player, "Play again");
            else
                BeReady(player);
        }

        /// <summary>What the player sends is lost with the line.</summary>
        public void PlayAgainInVain(int player)
        {
            players[player].Tap("Play again");
            Cut(player, code);
        }

        /// <summary>As the host sees it.</summary>
        public bool IsReady(int player) => Ask(0, room => room.Player(Uid(player)).ready);

        public void GoHome(int player) => Leave(player, Ready);

        public void BeReady(int player)
        {
            if (!Sees(player, "Not yet"))
                Tap(player, Ready);
        }

        public bool WasCalled(int player) => called.Contains(player);

        /// <summary>The line breaks, and is back at once.</summary>
        public void Blink(int player) => Cut(player, code);

        public void CutOff(int player)
        {
            players.Do(player, () => Servers.Visit("nowhere:1"));
            Cut(player, code);
        }

        public void Reconnect(int player) => players.Do(player, () => Servers.Visit(""));

        public string[] Texts(int player) => [.. players[player].Texts()];

        public void Run(double seconds)
        {
            for (var passed = 0.0; passed < seconds; passed += .5)
            {
                players.Run(.5, frame: .05);
                called.UnionWith(Everybody.Where(player => Sees(player, "The others are waiting in the lobby")));
            }
        }
    }
}
