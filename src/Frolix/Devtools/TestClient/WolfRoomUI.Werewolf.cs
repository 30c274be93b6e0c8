using Frolix.Framework;
using Frolix.Games.Werewolf;
using static Frolix.Room.Wolf;

namespace Frolix.Devtools.TestClient;

/// <summary>The actions of the werewolf roles in each state.</summary>
partial class WolfRoomUI
{
    /// <summary>Whether the witch's next tap on a player kills. Otherwise, it heals.</summary>
    bool b_use1;

    /// <summary>The first lover that the cupid has chosen. Empty if there is none.</summary>
    string cupid_link_temp = "";

    bool HasSent(PlayerActionID part) => room.PlayerAction(room.self_uid)?.next?.Exists(sent => sent.id == part) == true;

    void AddActions_Wolf()
    {
        var status = room.roomStatus;
        var own = OwnInfo;
        switch (status.state)
        {
            case StateID.choose_seat when !IsModerator:
                AddSeats();
                break;
            case StateID.choose_card when !IsModerator:
                AddCards(EventID.assign_card, PlayerActionID.choose_card);
                if (room.isHost)
                    AddAction(52, "Next", () => Send(PlayerActionID.assign_card_done), -1);
                AddAction(50, "Confirm", () => Send(PlayerActionID.choose_card_confirm), -1);
                break;
            case StateID.night or StateID.night_wolf when Helper.CanVoteWolf(own.job):
                AddWolvesVote();
                break;
            case StateID.night or StateID.night_peasant or StateID.night_oracle when own.job == JobID.oracle:
                AddOracle();
                break;
            case StateID.night_gravekeeper when own is { job: JobID.gravekeeper, is_dead: false }:
                AddAction(24, "確定", () => Send(PlayerActionID.gravekeeper_confirm, room.selfPlayerAction.target, confirmed: true), 0);
                break;
            case StateID.night or StateID.night_peasant or StateID.night_guardian when own.job == JobID.guardian:
                AddNightChoice(PlayerActionID.guardian_guard, " (守護)", " (上一晚已被守護)");
                if (own.is_dead || status.state != StateID.night_guardian)
                    break;
                AddConfirm(16, PlayerActionID.guardian_guard);
                AddAction(17, "跳過", () => Send(PlayerActionID.guardian_skip), 3);
                break;
            case StateID.night_elder when own.job == JobID.elder:
                AddNightChoice(PlayerActionID.elder_mute, " (禁言)", " (上一晚已被禁言)");
                if (own.is_dead)
                    break;
                AddConfirm(51, PlayerActionID.elder_mute);
                AddAction(25, "跳過", () => Send(PlayerActionID.elder_mute, ""), 3);
                break;
            case StateID.night_witch or StateID.night_peasant when own.job == JobID.witch:
                AddWitch();
                break;
            case StateID.night_wolf_lady when own is { job: JobID.wolf_lady, is_dead: false }
                && room.selfPlayerAction.id != PlayerActionID.wolf_lady_charm:
                foreach (var (info, tile) in LivingPlayerTiles.Where(one => one.Info.uid != own.uid))
                    OfferAction(tile, () => Send(PlayerActionID.wolf_lady_charm, info.uid, confirmed: true));
                AddAction(22, "跳過", () => Send(PlayerActionID.wolf_lady_charm, "", confirmed: true), 3);
                break;
            case StateID.night_cupid when own is { job: JobID.cupid, is_dead: false }
                && room.selfPlayerAction.id != PlayerActionID.cupid_link:
                AddCupid();
                break;
            case StateID.night_gargoyle when own is { job: JobID.gargoyle, is_dead: false }:
                AddGargoyle();
                break;
            case StateID.night_cupid_confirm when !own.is_dead:
                AddAction(52, "Confirm", () => Send(PlayerActionID.cupid_confirm, confirmed: true), 3);
                break;
            case StateID.hunter when own.job == JobID.hunter && status.pid == own.pid:
                AddShot(PlayerActionID.hunter_kill, 12, PlayerActionID.hunter_skip, 13);
                break;
            case StateID.wolf_king when own.job == JobID.wolf_king:
                AddShot(PlayerActionID.wolf_king_kill, 20, PlayerActionID.wolf_king_skip, 21);
                break;
            case StateID.day:
                AddDay();
                break;
            case StateID.sheriff_enter:
                AddAction(0, "上警", () => Send(PlayerActionID.sheriff_enter, number: 1), 0);
                AddAction(1, "不上警", () => Send(PlayerActionID.sheriff_enter), 0);
                break;
            case StateID.sheriff_speak or StateID.sheriff_resolve_speak:
                AddCandidate();
                break;
            case StateID.sheriff_vote:
                AddElection(PlayerActionID.sheriff_vote, 34);
                break;
            case StateID.sheriff_resolve_vote:
                AddElection(PlayerActionID.sheriff_resolve_vote, 36);
                break;
            case StateID.wolf_win or StateID.peasant_win or StateID.early_end:
                foreach (var (info, tile) in PlayerTiles)
                    tile.Text += $" ({Helper.JobString(info.job)})";
                break;
            case StateID.day_resolve:
                AddRunOff();
                break;
            case StateID.last_word when own.pid == status.pid:
                AddAction(41, "跳過", () => Send(PlayerActionID.last_word_confirm), 0);
                break;
        }
    }

    /// <summary>Whether this player runs a moderated game, without a seat or a card.</summary>
    bool IsModerator => room.isHost && room.settings.game != GameID.wolf;

    void AddSeats()
    {
        var seats = room.d_playerInfos.Count;
        for (var i = 1; i <= seats; i++)
        {
            var seat = i;
            var mark = OwnInfo.pid == seat ? " (選擇)"
                : room.UID(seat).Length > 0 ? " (已被選擇)"
                : "";
            AddAction(seat - 1, $"選擇{seat}號座位{mark}", () => Send(PlayerActionID.choose_seat, number: seat), seat - 1);
        }

        AddAction(seats, "離開座位", () => Send(PlayerActionID.choose_seat, number: WolfRules.NoSeat), seats);
        if (room.isHost && room.d_playerInfos.Values.All(info => info.pid != WolfRules.NoSeat))
            AddAction(99, "Next", () => Send(PlayerActionID.assign_seat_done), 99);
    }

    void AddWolvesVote()
    {
        var wolves = room.d_playerInfos.Values.Count(info => !info.is_dead && Helper.CanVoteWolf(info.job));
        foreach (var (info, tile) in PlayerTiles)
        {
            if (Helper.CanVoteWolf(info.job))
                tile.Text += $" ({Helper.JobString(info.job)})";
            if (info.is_dead || !Helper.CanWolfKill(info.job))
                continue;
            tile.Text += FormatVotes(CountVotes(info.uid, PlayerActionID.wolf_vote, PlayerActionID.wolf_confirm));
            OfferAction(tile, () => Send(wolves < 2 ? PlayerActionID.wolf_confirm : PlayerActionID.wolf_vote, info.uid));
        }

        if (wolves == 1)
            AddAction(4, "跳過", () => Send(PlayerActionID.wolf_confirm, WolfRules.NoVictim), 3);
        if (wolves < 2)
            return;

        var skipping = FormatVotes(CountVotes(WolfRules.NoVictim, PlayerActionID.wolf_vote));
        AddAction(3, $"選擇跳過{skipping}", () => Send(PlayerActionID.wolf_vote, WolfRules.NoVictim), 3);

        var votes = room.d_playerActions.Values
            .Where(action => action.id == PlayerActionID.wolf_vote)
            .CountBy(action => action.target ?? "")
            .OrderByDescending(one => one.Value)
            .ToArray();
        var isTied = votes.Length > 1 && votes[1].Value == votes[0].Value;
        if (votes.Length == 0 || isTied)
            return;

        var leader = votes[0].Key;
        var confirmation = leader switch
        {
            WolfRules.NoVictim => "確定空刀",
            "" => "確定跳過",
            _ => $"確定殺死{NameOf(leader)}",
        };
        AddAction(4, confirmation, () => Send(PlayerActionID.wolf_confirm, leader), 0);
    }

    void AddOracle()
    {
        var isHerTurn = !OwnInfo.is_dead && room.roomStatus.state == StateID.night_oracle;
        if (room.selfPlayerAction is { id: PlayerActionID.oracle_reveal, target: { } seen })
        {
            if (d_player.TryGetValue(seen, out var tile))
                tile.Text += Helper.IsWolf(room.PlayerInfo(seen).job, JobID.oracle) ? " (狼人陣營)" : " (好人陣營)";
            if (isHerTurn)
                AddConfirm(14, PlayerActionID.oracle_reveal);
            return;
        }

        foreach (var (info, tile) in LivingPlayerTiles)
            OfferAction(tile, () => Send(PlayerActionID.oracle_reveal, info.uid));
        if (isHerTurn)
            AddAction(15, "跳過", () => Send(PlayerActionID.oracle_skip), 3);
    }

    /// <summary>Lets the player choose one of the living players, but not the same one as in the last night.</summary>
    void AddNightChoice(PlayerActionID choice, string chosenText, string lastNightText)
    {
        foreach (var (info, tile) in LivingPlayerTiles)
        {
            if (info.uid == OwnInfo.other)
            {
                tile.Text += lastNightText;
                continue;
            }
            OfferAction(tile, () => Send(choice, info.uid));
            if (HasChosen(choice, info))
                tile.Text += chosenText;
        }
    }

    bool HasChosen(PlayerActionID choice, PlayerInfo info)
    {
        var action = room.selfPlayerAction;
        return action.id == choice && action.target == info.uid;
    }

    void AddWitch()
    {
        var own = OwnInfo;
        if (!own.is_dead)
        {
            AddPotion(10, "殺人藥水", own.used_1, kills: true, 2);
            AddPotion(9, "救人藥水", own.used_2, kills: false, 3);
            if (room.roomStatus.state == StateID.night_witch)
            {
                AddAction(11, "跳過", () => Send(PlayerActionID.witch_skip), 1);
                AddConfirm(4, PlayerActionID.witch_heal);
                AddConfirm(4, PlayerActionID.witch_kill);
            }
        }

        var killed = room.RoomEventTargets([EventID.wolf_kill, EventID.gargoyle_kill]);
        foreach (var (info, tile) in LivingPlayerTiles)
        {
            if (info.uid == own.uid && room.roomStatus.day > 1)
                tile.Text += " (不可自救)";
            else
                OfferAction(tile, () => Send(b_use1 ? PlayerActionID.witch_kill : PlayerActionID.witch_heal, info.uid));
            if (killed.Contains(info.uid) && !own.used_2)
                tile.Text += " (狼人殺害)";
            if (HasChosen(PlayerActionID.witch_kill, info))
                tile.Text += " (殺人藥水)";
            if (HasChosen(PlayerActionID.witch_heal, info))
                tile.Text += " (救人藥水)";
        }
    }

    void AddPotion(int key, string name, bool isUsed, bool kills, int last)
    {
        if (isUsed)
        {
            b_use1 = !kills;
            AddAction(key, $"{name}（已使用）", () => { }, last);
            return;
        }

        AddAction(key, name + (b_use1 == kills ? "（已選擇）" : ""), () =>
        {
            b_use1 = kills;
            UpdatePlayers();
        }, 0);
    }

    void AddCupid()
    {
        if (room.PlayerInfo(cupid_link_temp).is_dead)
            cupid_link_temp = "";
        foreach (var (info, tile) in PlayerTiles)
        {
            if (info.uid == cupid_link_temp)
                tile.Text += " (Link 1)";
            if (!info.is_dead)
                OfferAction(tile, () => Link(info.uid));
        }

        if (cupid_link_temp.Length > 0)
            AddAction(2, "Back", () => Pick(""), 3);
        AddAction(52, "跳過", () => Send(PlayerActionID.cupid_link, "", confirmed: true), 3);

        void Link(string uid)
        {
            if (cupid_link_temp.Length == 0 || cupid_link_temp == uid)
            {
                Pick(uid);
                return;
            }
            Send(PlayerActionID.cupid_link, $"{uid},{cupid_link_temp}", confirmed: true);
            cupid_link_temp = "";
        }

        void Pick(string uid)
        {
            cupid_link_temp = uid;
            UpdatePlayers();
        }
    }

    /// <summary>
    /// If the gargoyle is the last wolf, it first kills a player.
    /// In any case, it then looks at the role of a player. Both choices are parts of one action, which is started here.
    /// </summary>
    void AddGargoyle()
    {
        var action = room.selfPlayerAction;
        if (action.id != PlayerActionID.gargoyle && !room.StateFinished)
            Send(PlayerActionID.gargoyle);

        if (action.next?.Find(part => part.id == PlayerActionID.gargoyle_reveal) is { target: { } seen }
            && d_player.TryGetValue(seen, out var seenTile))
        {
            seenTile.Text += $" ({Helper.JobString(room.PlayerInfo(seen).job)})";
        }

        if (WolfRules.AliveWolves() == 1 && !HasSent(PlayerActionID.gargoyle_kill))
            Choose(PlayerActionID.gargoyle_kill, "跳過 1", isLast: false);
        else if (!HasSent(PlayerActionID.gargoyle_reveal))
            Choose(PlayerActionID.gargoyle_reveal, "跳過 2", isLast: true);

        void Choose(PlayerActionID part, string skip, bool isLast)
        {
            foreach (var (info, tile) in LivingPlayerTiles.Where(one => one.Info.uid != OwnInfo.uid))
                OfferAction(tile, () => Take(info.uid));
            AddAction(28, skip, () => Take(""), 3);
            canContinueAction = true;

            void Take(string uid)
            {
                room.selfPlayerAction.confirmed = isLast;
                SendPart(part, uid);
            }
        }
    }

    /// <summary>The last shot of a player who is already dead.</summary>
    void AddShot(PlayerActionID shoot, int confirm, PlayerActionID skip, int leave)
    {
        foreach (var (info, tile) in LivingPlayerTiles)
        {
            tile.SetCallback(() => Send(shoot, info.uid));
            if (HasChosen(shoot, info))
                tile.Text += " (報復)";
        }
        AddConfirm(confirm, shoot);
        AddAction(leave, "跳過", () => Send(skip), 3);
    }

    void AddDay()
    {
        var status = room.roomStatus;
        var own = OwnInfo;
        if (status.pid == -1)
        {
            AddBallot(LivingPlayerTiles, PlayerActionID.day_vote, canVote: true);
            AddAbstention(PlayerActionID.day_vote, 42);
        }
        if (status.pid != room.PID(room.self_uid) || own.is_dead)
            return;

        if (room.selfPlayerAction.id == PlayerActionID.knight_reveal)
        {
            canContinueAction = true;
            foreach (var (info, tile) in LivingPlayerTiles)
                tile.SetCallback(() => Send(PlayerActionID.knight_spot, info.uid));
            return;
        }

        AddAction(6, "跳過", () => Send(PlayerActionID.day_speak_confirm), 3);
        if (Helper.CanSuicideWolf(own.job))
            AddAction(5, "自爆", () => Send(PlayerActionID.wolf_suicide), 0);
        if (own is { job: JobID.knight, used_1: false })
            AddAction(18, "公開身份", () => Send(PlayerActionID.knight_reveal), 0);
    }

    void AddRunOff()
    {
        if (room.roomStatus.pid == -1)
        {
            AddBallot(RunOffTiles, PlayerActionID.resolve_vote, canVote: !WolfRules.RoomTargets().Contains(OwnInfo.pid));
            AddAbstention(PlayerActionID.resolve_vote, 46);
        }
        if (room.roomStatus.pid == OwnInfo.pid)
            AddAction(45, "跳過", () => Send(PlayerActionID.resolve_speak_confirm), 3);
    }

    void AddBallot(IEnumerable<(PlayerInfo Info, PlayerButton Tile)> candidates, PlayerActionID vote, bool canVote)
    {
        foreach (var (info, tile) in candidates)
        {
            tile.Text += FormatVotes(CountVotes(info.uid, vote));
            if (canVote)
                OfferAction(tile, () => Send(vote, info.uid));
        }
    }

    void AddAbstention(PlayerActionID vote, int key) =>
        AddAction(key, $"棄權{FormatVotes(CountVotes("", vote))}", () => Send(vote, ""), 3);

    void AddCandidate()
    {
        var state = room.roomStatus.state;
        if (room.roomStatus.pid == room.PID(room.self_uid))
        {
            var next = state == StateID.sheriff_speak ? PlayerActionID.sheriff_next : PlayerActionID.sheriff_resolve_next;
            AddAction(0, "跳過", () => Send(next), 0);
            if (Helper.CanSuicideWolf(OwnInfo.job))
                AddAction(1, "自爆", () => Send(PlayerActionID.wolf_suicide), 0);
        }
        AddAction(2, "取消上警", () => Send(PlayerActionID.sheriff_forfeit), 0);
    }

    void AddElection(PlayerActionID vote, int key)
    {
        var isCandidate = (room.roomStatus.target ?? "").Split(',').Contains(room.self_uid);
        foreach (var (info, tile) in LivingPlayerTiles)
        {
            tile.Text += FormatVotes(CountVotes(info.uid, vote));
            if (!isCandidate)
                tile.SetCallback(() => Send(vote, info.uid));
        }
        if (!isCandidate)
            AddAbstention(vote, key);
    }
}
