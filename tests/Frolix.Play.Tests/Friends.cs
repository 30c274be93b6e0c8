using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Play.Tests;

/// <summary>Friends who play any of the games with a result, as often as they like.</summary>
sealed class Friends : OnlinePlay
{
    public const string Undercover = "Cover_Online_Main/start";
    public const string Tiles = "RM_Main/start";
    public const string Drawing = "Draw_Main/start";
    public const string Telephone = "Draw_Main/telephone";
    public const string Mastermind = "MM_Main/start";
    public const string LostLine = "You have lost the connection. Join your room again?";

    readonly string game;
    readonly HashSet<int> called = [];
    string code = "";

    /// <param name="keepsRooms">They outlive their server.</param>
    /// <param name="apart">Each has a computer of their own.</param>
    public Friends(string game, int count, bool keepsRooms = false, bool apart = false) : base(count, game, apart: apart)
    {
        this.game = game;
        if (keepsRooms)
            players.KeepRooms();
        players.Network.Address = players.Ask(0, () => user.envars.ServerIP.Server);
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

        var spy = Ask(0, room => room.d_playerInfos.Values.Single(info => info.job == Wolf.JobID.spy_spy).uid);
        foreach (var player in Everybody)
        {
            var other = Uid(player == 0 ? 1 : 0);
            players[player].Tap(Uid(player) == spy ? other : spy);
        }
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

    public void Meet()
    {
        Gather();
        Begin();
    }

    /// <summary>All of them in the lobby.</summary>
    public void Gather()
    {
        code = Host(0);
        foreach (var player in Everybody[1..])
            Join(player, code);
    }

    public void Sleep(int player, double seconds)
    {
        Suspend(player, true);
        Run(seconds);
        Suspend(player, false);
    }

    public void Suspend(int player, bool asleep) => players[player].Platform.Suspend(asleep);

    /// <summary>
    /// The player's laptop is shut for so many seconds, and the room with it if it lives there.
    /// All are back by themselves.
    /// </summary>
    public void ShutLid(int player, double seconds)
    {
        Suspend(player, true);
        players.Run(.1);
        players.Hanging.Add(player);
        if (player == 0)
            players.KillServer(seconds);
        else
            Run(seconds);
        players.Hanging.Clear();
        Suspend(player, false);

        players.Until(() => Everybody.All(IsBack), 30);
        Run(1);

        bool IsBack(int friend) =>
            Ask(friend, room => room.connected && !room.HasLeft() && room.ID == code)
            && Ask(friend, room => room.d_players.Values.Count(other => !other.disconnected)) == players.Count
            && !Sees(friend, "Taking you back to your room");
    }

    /// <summary>Frolix stays open on the laptops, and tomorrow all open their lids.</summary>
    public void SleepAllNight()
    {
        players.Time.Advance(20 * 3600);
        foreach (var player in Everybody)
        {
            Suspend(player, true);
            Suspend(player, false);
        }
    }

    public void KillServer() => players.Network.Kill();

    public void StartServer() => players.KillServer(0);

    /// <summary>A friend calls back into the room.</summary>
    public void Invite(int player) =>
        players.Do(player, () => user.links.ReceiveLink(new Invitation(user.data.lastJoinedRoomGame, code, "P0").ToLink("")));

    public void DeclineInvitation(int player)
    {
        Invite(player);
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
        ToSettings(crew);
        Start(crew);
    }

    public void ToSettings(params int[] crew)
    {
        players.Until(() => crew.All(player => Sees(player, Ready) || Sees(player, "Not yet")));
        foreach (var player in crew.Where(player => Sees(player, Ready)))
            Tap(player, Ready);
        Tap(HostNow, Next);
    }

    public void Start(params int[] crew)
    {
        Tap(HostNow, "Start");
        players.Until(() => crew.All(player => Ask(player, room =>
            room.roomStatus.status == Wolf.StatusID.playing && room.d_playerInfos.Count == crew.Length)));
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
        var host = HostNow;
        var crew = Everybody.Where(player => Ask(player, room => room.IsInGame)).ToArray();
        players.Do(host, () => user.room.EarlyEndGame());
        if (game == Telephone)
            Tap(host, "Open album");
        SeeEnd(crew);
    }

    /// <summary>What is left of the album is told, or the last votes are counted.</summary>
    public void SeeEnd(params int[] crew)
    {
        var host = HostNow;
        players.Until(() =>
        {
            if (Sees(host, "Next chain"))
                Tap(host, "Next chain");
            return crew.All(IsAtResult);
        }, 240);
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

    /// <summary>Just while the lost room is being entered.</summary>
    public void PlayAgainAtTheDoor(int player)
    {
        players.Until(() => Ask(player, room => room.connected && room.HasLeft()));
        players[player].Tap("Play again");
    }

    /// <summary>For the others in the room.</summary>
    public bool IsThere(int player) => Ask(0, room => room.d_players.ContainsKey(Uid(player)));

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
        players.Do(player, () => user.places.Entered(code, "nowhere:1"));
        Cut(player, code);
    }

    public void Reconnect(int player) => players.Do(player, () => user.places.Entered(code, LocalServer.Address));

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
