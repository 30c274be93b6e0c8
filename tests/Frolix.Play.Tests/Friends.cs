using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Play.Tests;

/// <summary>Friends who play several games in a row, each up to its result.</summary>
sealed class Friends : OnlinePlay
{
    public const string Undercover = "Cover_Online_Main/start";
    public const string Tiles = "RM_Main/start";
    public const string Drawing = "Draw_Main/start";
    public const string Telephone = "Draw_Main/telephone";
    public const string Mastermind = "MM_Main/start";
    public const string LostConnection = "You've lost the connection. Join your room again?";

    readonly string game;
    string code = "";

    /// <param name="keepsRooms">Whether rooms survive a restart of their server.</param>
    /// <param name="hasSeparateComputers">Whether each player has a separate computer.</param>
    public Friends(string game, int playerCount, bool keepsRooms = false, bool hasSeparateComputers = false)
        : base(playerCount, game, hasSeparateComputers: hasSeparateComputers)
    {
        this.game = game;
        if (keepsRooms)
            players.KeepRooms();
        players.Network.Address = players.Ask(0, () => user.envars.ServerIP.Server);
    }

    int[] Everybody => [.. Enumerable.Range(0, players.Count)];

    int CurrentHost => Everybody.First(player => Ask(player, room => room.isHost && room.connected && !room.HasLeft()));

    public void PlayToResult()
    {
        GatherAndBegin();
        End();
    }

    /// <summary>Plays until the first chain of the album is shown, or the last votes are counted.</summary>
    public void PlayToLastPage()
    {
        GatherAndBegin();
        if (game == Telephone)
        {
            players.Do(0, () => user.room.EarlyEndGame());
            Run(3);
            Tap(0, "Draw_Phone_Result_btn_start");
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
            players[player].Tap("Cover_Playing_btn_confirm");
        players.WaitUntil(() => Everybody.All(player => Ask(player, room => room.roomStatus.status == Wolf.StatusID.spy_end)));
        Run(1);
    }

    /// <summary>Ends a game while this player's app hangs. It continues when the host is back in the lobby.</summary>
    public void EndWhileHanging(int player)
    {
        GatherAndBegin();
        if (game == Undercover)
        {
            foreach (var voter in Everybody)
                players[voter].Tap(Uid(voter == 0 ? 1 : 0));
            Run(1);
            foreach (var voter in Everybody.OrderBy(voter => voter != player))
            {
                players[voter].Tap("Cover_Playing_btn_confirm");
                Run(.5);
                players.HangingPlayers.Add(player);
            }
        }
        else
        {
            players.HangingPlayers.Add(player);
            players.Do(0, () => user.room.EarlyEndGame());
        }

        for (var elapsed = 0; !IsAtResult(0) && elapsed < 12; elapsed++)
        {
            Run(1);
            if (Sees(0, "Continue"))
                players[0].Tap("Continue");
        }

        PlayAgain(0);
        players.WaitUntil(() => Ask(0, room => room.roomStatus.status == Wolf.StatusID.waiting));
        players.HangingPlayers.Clear();
    }

    /// <summary>Ends the game on the host's device only, because its connection is lost.</summary>
    public void EndOffline(int host)
    {
        GatherAndBegin();
        players.Do(host, () => user.room.EarlyEndGame());
        Disconnect(host, code);
    }

    /// <summary>The other players end the game at the moment when this player returns to it.</summary>
    public void EndOnReturn(int player)
    {
        players.WaitUntil(() => Ask(player, room => !room.HasLeft() && room.roomStatus.status == Wolf.StatusID.playing));
        players.Run(.1);
        var host = CurrentHost;
        players.Do(host, () => user.room.EarlyEndGame());
        Tap(host, "Draw_Phone_Result_btn_start");
    }

    public void GatherAndBegin()
    {
        Gather();
        Begin();
    }

    /// <summary>Brings all players into the lobby.</summary>
    public void Gather()
    {
        code = HostRoom(0);
        foreach (var player in Everybody[1..])
            Join(player, code);
    }

    public void Sleep(int player, double seconds)
    {
        SetAsleep(player, true);
        Run(seconds);
        SetAsleep(player, false);
    }

    public void SetAsleep(int player, bool isAsleep) => players[player].Platform.ReportSleep(isAsleep);

    /// <summary>The clock of the friends' game, in seconds.</summary>
    public double GameTime => Ask(0, room => room.GameNow) / 1000.0;

    /// <summary>
    /// Closes the player's laptop, with its app and its server, for some seconds. Waits until all players are back.
    /// </summary>
    public void ShutLid(int player, double seconds)
    {
        players.HangingPlayers.Add(player);
        players.Computers[player].IsAsleep = true;
        Run(seconds);
        players.Computers[player].IsAsleep = false;
        players.HangingPlayers.Clear();
        Sleep(player, 0);

        players.WaitUntil(() => Everybody.All(IsBack), 30);
        Run(1);

        bool IsBack(int friend) =>
            Ask(friend, room => room.connected && !room.HasLeft() && room.ID == code)
            && Ask(friend, room => room.d_players.Values.Count(other => !other.disconnected)) == players.Count
            && !Sees(friend, "Taking you back to your room");
    }

    /// <summary>All laptops sleep until the next day, with the app still open.</summary>
    public void SleepAllNight()
    {
        players.Clock.Advance(20 * 3600);
        foreach (var player in Everybody)
        {
            SetAsleep(player, true);
            SetAsleep(player, false);
        }
    }

    public void KillServer() => players.Network.KillServer();

    public void StartServer() => players.RestartServer(0);

    /// <summary>Sends the player an invitation to the friends' room.</summary>
    public void Invite(int player) =>
        players.Do(player, () => user.links.ReceiveLink(new Invitation(user.data.lastJoinedRoomGame, code, "P0").ToLink("")));

    public void DeclineInvitation(int player)
    {
        Invite(player);
        Tap(player, "Wolf_Join_Dlink_btn_no");
        Run(1);
    }

    public void GoBack(int player) => players[player].Press(Key.Escape);

    public void AskToLeave(int player)
    {
        GoBack(player);
        players.WaitUntil(() => Sees(player, "Leave the game?"));
    }

    /// <param name="expectedText">A text on the screen that the player wants to reach.</param>
    public void Leave(int player, string expectedText)
    {
        for (var steps = 0; !Sees(player, expectedText); Run(1))
        {
            Assert.True(++steps < 9, $"{string.Join(" | ", Texts(player))} is not {expectedText}.");
            if (Sees(player, "Leave"))
                Tap(player, "common_btn_leave");
            else
                players[player].Press(Key.Escape);
        }
    }

    /// <param name="expectedText">A text that must appear after the tap.</param>
    public void Tap(int player, string text, string expectedText)
    {
        Tap(player, text);
        players.WaitUntil(() => Sees(player, expectedText));
    }

    /// <summary>Stops the reconnect, and declines the offer to try again.</summary>
    public void DeclineReturn(int player)
    {
        Assert.False(IsAtResult(player));
        Tap(player, "Wolf_Join_Dlink_btn_no");
        players.WaitUntil(() => Sees(player, LostConnection));
        Tap(player, "Wolf_Join_Dlink_btn_no");
    }

    /// <summary>Starts a game with these players only; with all players by default.</summary>
    public void Begin(params int[] participants)
    {
        participants = participants.Length > 0 ? participants : Everybody;
        GoToSettings(participants);
        Start(participants);
    }

    public void GoToSettings(params int[] participants)
    {
        players.WaitUntil(() => participants.All(player => Sees(player, Ready) || Sees(player, "Not yet")));
        foreach (var player in participants.Where(player => Sees(player, Ready)))
            Tap(player, Ready);
        Tap(CurrentHost, Next);
    }

    public void Start(params int[] participants)
    {
        Tap(CurrentHost, "RoomSetting_btn_start");
        players.WaitUntil(() => participants.All(player => Ask(player, room =>
            room.roomStatus.status == Wolf.StatusID.playing && room.d_playerInfos.Count == participants.Length)));
        Run(3);
        if (game != Undercover)
            return;

        foreach (var player in participants)
        {
            players[player].Tap($"card_{player}");
            Tap(player, "Cover_GetCard_btn_next");
        }
        Run(2);
    }

    /// <summary>The host ends the game. Waits until all players see the result.</summary>
    public void End()
    {
        var host = CurrentHost;
        var participants = Everybody.Where(player => Ask(player, room => room.IsInGame)).ToArray();
        players.Do(host, () => user.room.EarlyEndGame());
        if (game == Telephone)
            Tap(host, "Draw_Phone_Result_btn_start");
        WaitForResult(participants);
    }

    /// <summary>
    /// Waits until these players see the result.
    /// Before that, the host shows the remaining chains of an album, and players continue from the last vote of Undercover.
    /// </summary>
    public void WaitForResult(params int[] participants)
    {
        var host = CurrentHost;
        players.WaitUntil(() =>
        {
            if (Sees(host, "Next chain"))
                Tap(host, "Draw_Phone_Result_btn_next");
            foreach (var player in participants.Where(player => Sees(player, "Continue")))
                Tap(player, "Continue");
            return participants.All(IsAtResult);
        }, 240);
        Run(6);
    }

    public bool IsAtResult(int player) => Sees(player, "Play again") || Sees(player, "See gallery");

    public void PlayAgain(int player)
    {
        if (Sees(player, "See gallery"))
            Tap(player, "Draw_Playing_btn_gallery");
        if (IsAtResult(player))
            Tap(player, "common_btn_again");
        else
            BeReady(player);
    }

    /// <summary>The message to the server is lost, because the connection fails at the same moment.</summary>
    public void PlayAgainAndDisconnect(int player)
    {
        players[player].Tap("common_btn_again");
        Disconnect(player, code);
    }

    /// <summary>Taps "Play again" while the app is entering the lost room.</summary>
    public void PlayAgainWhileRejoining(int player)
    {
        players.WaitUntil(() => Ask(player, room => room.connected && room.HasLeft()));
        players[player].Tap("common_btn_again");
    }

    /// <summary>Whether the first player still sees this player in the room.</summary>
    public bool IsInRoom(int player) => Ask(0, room => room.d_players.ContainsKey(Uid(player)));

    /// <summary>Whether the first player sees that this player is ready.</summary>
    public bool IsReady(int player) => Ask(0, room => room.Player(Uid(player)).ready);

    public void ReturnToLobby(int player) => Leave(player, Ready);

    public void BeReady(int player)
    {
        if (!Sees(player, "Not yet"))
            Tap(player, Ready);
    }

    public void TakeOffline(int player)
    {
        players.Do(player, () => user.serverFinder.OnRoomEntered(code, "nowhere:1"));
        Disconnect(player, code);
    }

    public void Reconnect(int player) => players.Do(player, () => user.serverFinder.OnRoomEntered(code, LocalServer.Address));

    public string[] Texts(int player) => [.. players[player].Texts()];

    public void Run(double seconds) => players.Run(seconds, frameTime: .05);
}
