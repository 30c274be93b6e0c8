using Frolix.Games.Undercover;
using static Frolix.Room.Wolf;

namespace Frolix.Devtools.TestClient;

/// <summary>Texts about the state of the room.</summary>
partial class WolfRoomUI
{
    const string
        GuardianText = "選擇守護一名玩家，連續兩晚不能守護同一名玩家",
        OracleText = "選擇一名玩家確認身份",
        WolvesVote = "投票殺害一名玩家",
        WolvesAreVoting = "狼人正在投票殺害一名玩家";

    /// <summary>The player's name, or a replacement if the player has left.</summary>
    string NameOf(string? uid) => room.Player(uid ?? "").name is { Length: > 0 } name ? name : "（已離開）";

    string NameOf(int pid) => NameOf(room.UID(pid));

    string Names(string? uids) => string.Join(", ", (uids ?? "").Split(',').Select(NameOf));

    void UpdateTimeLabel()
    {
        var status = room.roomStatus;
        if (status.status != StatusID.playing)
        {
            lbl_time.Text = "";
            return;
        }

        long? left = status.state switch
        {
            StateID.day when status.pid != -1 && room.PlayerAction(PlayerActionID.knight_reveal, -1) != null => null,
            StateID.day or StateID.night or StateID.night_wolf or StateID.night_peasant or StateID.night_witch
                or StateID.hunter or StateID.wolf_king or StateID.night_guardian or StateID.night_oracle
                or StateID.last_word or StateID.day_resolve => room.TimeLeft,
            StateID.drawing => room.TimeLeftForCurrentPlayer,
            StateID.draw_phone_topic when status.turn > 1 => PhoneRules.TimeLeftForDrawPhoneTopic,
            StateID.draw_phone_draw => PhoneRules.TimeLeftForDrawPhoneDraw,
            _ => null,
        };
        left ??= room.StateExpired ? room.TimeLeft : null;
        lbl_time.Text = left is { } milliseconds ? FormatSeconds(milliseconds) : "";
    }

    internal static string FormatSeconds(long milliseconds) =>
        $"{Math.Max(0, (int)Math.Round(milliseconds / 1000.0, MidpointRounding.ToEven))}";

    void UpdateDayLabel()
    {
        var status = room.roomStatus;
        if (IsWaitingOrSetting())
            lbl_day.Text = "等候玩家";
        else if (status.status != StatusID.playing)
            return;
        else if (room.settings.game is GameID.draw or GameID.spy)
            lbl_day.Text = room.settings.game == GameID.draw ? "正在畫圖" : "";
        else if (status.state is StateID.day_start or StateID.day)
            lbl_day.Text = $"第{status.day}天";
        else if ($"{status.state}".StartsWith("night", StringComparison.Ordinal))
            lbl_day.Text = $"第{status.day}晚";
    }

    void UpdateWhoLabel()
    {
        var status = room.roomStatus;
        var own = room.selfPlayerInfo;
        var settings = room.settings;
        if (IsWaitingOrSetting())
        {
            lbl_who.Text = "";
            return;
        }

        switch (settings.game)
        {
            case GameID.wolf or GameID.wolf_simple:
                lbl_who.Text = status.state == StateID.choose_card && !HasCard(EventID.assign_card)
                    ? "選擇卡牌"
                    : $"你是{Helper.JobString(own.job)}{(own.is_dead ? "（已死）" : "")}";
                break;
            case GameID.spy:
                lbl_who.Text = status.state == StateID.spy_choose_card && !HasCard(EventID.spy_assign_card)
                    ? "選擇卡牌"
                    : own.job switch
                    {
                        JobID.spy_civ => $"文字：{settings.word_civ}",
                        JobID.spy_spy => $"文字：{settings.word_spy}",
                        JobID.spy_white => "文字：（白版）",
                        _ => lbl_who.Text,
                    };
                break;
            case GameID.draw:
                lbl_who.Text = room.PID(room.self_uid) == room.CurrentPID() ? $"題目：{DrawRules.CurrentTopic()}"
                    : status.state == StateID.draw_finish ? $"答案：{DrawRules.CurrentTopic()}"
                    : "";
                break;
        }
    }

    bool HasCard(EventID id) => room.roomEvents.Exists(roomEvent => roomEvent.id == id && roomEvent.target == room.self_uid);

    void UpdateStateLabel()
    {
        btn_start.Active = room.isHost && IsWaitingOrSetting();
        lbl_state.Text = IsWaitingOrSetting() ? "" : StateText() ?? lbl_state.Text;
    }

    /// <summary>Null for a state without a text.</summary>
    string? StateText()
    {
        var status = room.roomStatus;
        var own = room.selfPlayerInfo;
        var isMine = own.pid == status.pid;
        var job = own.job;
        return status.state switch
        {
            StateID.day when room.PlayerAction(PlayerActionID.knight_reveal, -1) != null =>
                job == JobID.knight ? "請選擇查驗對象" : "騎士正在選擇查驗對像",
            StateID.day => status.pid == -1 ? "請投票找出狼人並將其處決" : SpeakerText(),
            StateID.sheriff_enter => "選擇上警",
            StateID.sheriff_speak or StateID.sheriff_resolve_speak => isMine ? "請發表政剛" : $"{NameOf(status.pid)}發表政剛",
            StateID.sheriff_vote or StateID.sheriff_resolve_vote => "請投票選出警長",
            StateID.night =>
                job == JobID.guardian ? GuardianText
                : job == JobID.oracle ? OracleText
                : Helper.CanVoteWolf(job) ? WolvesVote
                : WolvesAreVoting,
            StateID.night_wolf => Helper.CanVoteWolf(job) ? WolvesVote : WolvesAreVoting,
            StateID.night_peasant =>
                job == JobID.guardian ? GuardianText
                : job == JobID.oracle ? OracleText
                : job == JobID.witch ? WitchText(own)
                : "神職正在發動技能",
            StateID.wolf_win => "狼人勝出",
            StateID.peasant_win => "平民勝出",
            StateID.night_witch => job == JobID.witch ? WitchText(own) : "女巫正在選擇使用藥水",
            StateID.hunter or StateID.wolf_king =>
                status.trigger?.target == own.uid ? "你已被殺害，可以點選以下玩家加以報復"
                : status.state == StateID.hunter ? "獵人已被殺害，正在選擇玩家加以報復"
                : "狼王已被殺害，正在選擇玩家加以報復",
            StateID.night_guardian => job == JobID.guardian ? GuardianText : "守衛正在發動技能",
            StateID.night_oracle => job == JobID.oracle ? OracleText : "預言家正在發動技能",
            StateID.night_wolf_lady => job == JobID.wolf_lady ? "選擇魅惑對象" : "狼美人正在選擇魅惑對象",
            StateID.night_gravekeeper => job == JobID.gravekeeper ? DescribeExecutedPlayer() : "守墓者正在發動技能",
            StateID.night_elder => job == JobID.elder ? "選擇禁言一名玩家，連續兩晚不能禁言同一名玩家" : "禁言長老正在發動技能",
            StateID.night_gargoyle =>
                job != JobID.gargoyle ? "石像鬼正在發動技能"
                : WolfRules.AliveWolves() != 1 || HasSent(PlayerActionID.gargoyle_kill) ? "選擇確認對象"
                : "選擇殺害對象",
            StateID.night_cupid => job == JobID.cupid ? "選擇魅惑對象" : "愛神正在選擇魅惑對象",
            StateID.night_cupid_confirm =>
                own.uid == status.cupid_link_1 ? $"與{NameOf(status.cupid_link_2)}連為情侶"
                : own.uid == status.cupid_link_2 ? $"與{NameOf(status.cupid_link_1)}連為情侶"
                : "不是情侶",
            StateID.last_word => isMine ? "請發表遺言" : $"{NameOf(status.pid)}正在發表遺言",
            StateID.day_resolve => status.pid == -1 ? "請投票找出狼人並將其處決" : SpeakerText(),
            StateID.spy_vote => $"{NameOf(status.target)}開始發言, 請投票找出臥底並將其處決",
            StateID.spy_resolve => "平票，請投票找出臥底並將其處決",
            StateID.spy_end => status.target == $"{CoverGame.Role.Normal}" ? "平民勝出" : "臥底勝出",
            StateID.draw_start => $"{NameOf(room.CurrentPID())}準備畫圖",
            StateID.drawing or StateID.drawing_timeout =>
                room.StateExpired ? $"答案：{DrawRules.CurrentTopic()}" : $"{NameOf(room.CurrentPID())}正在畫圖",
            StateID.draw_finish => $"答案：{DrawRules.CurrentTopic()}",
            StateID.draw_end or StateID.draw_phone_result => "回合完畢",
            StateID.draw_phone_topic => status.turn == 1 ? "draw_phone_topic" : "draw_phone_guess_topic",
            StateID.draw_phone_draw =>
                PhoneRules.DrawPhoneTopic(own.pid, status.turn, false) is { Length: > 0 } topic
                    ? $"draw_phone_draw ({topic})"
                    : "draw_phone_draw (empty)",
            StateID.early_end => "提早結束",
            _ => null,
        };

        string SpeakerText() => isMine ? "請發言" : $"{NameOf(status.pid)}開始發言";
    }

    static string WitchText(PlayerInfo own) =>
        $"可以選擇使用殺人藥水{(own.used_1 ? "(已使用)" : "")}或救人藥水{(own.used_2 ? "(已使用)" : "")}";

    /// <summary>The side of the player who was executed after the day's vote.</summary>
    string DescribeExecutedPlayer()
    {
        var dead = WolfRules.GetTarget_NightGravekeeper();
        if (dead.Length == 0)
            return "白天沒有人被逐";
        var isWolf = Helper.IsWolf(room.PlayerInfo(dead).job, JobID.gravekeeper);
        return $"{NameOf(dead)}屬於{(isWolf ? "狼人陣營" : "好人陣營")}";
    }

    /// <summary>Shows an event and the events that followed from it. The previous text stays beside it.</summary>
    void UpdateEventLabel(RoomEvent? roomEvent)
    {
        for (; roomEvent != null && roomEvent.id != EventID.none; roomEvent = roomEvent.next)
            if (EventText(roomEvent) is { } text)
            {
                lbl_event_prev.Text = lbl_event.Text;
                lbl_event.Text = text;
            }
    }

    /// <summary>Null for an event that isn't shown.</summary>
    string? EventText(RoomEvent roomEvent)
    {
        var target = roomEvent.target ?? "";
        var isEmpty = target.Length == 0;
        return roomEvent.id switch
        {
            EventID.night_start => $"第{roomEvent.param_int}晚開始",
            EventID.wolf_suicide => $"{TargetName()}自爆！{TargetName()}遭到淘汰進入夜晚",
            EventID.night_end => $"{Names(target)}在晚上遇害",
            EventID.night_end_safe => "晚上沒有人遇害",
            EventID.day_start => $"第{roomEvent.day}天開始",
            EventID.day_kill or EventID.resolve_kill => $"{Names(target)}被處決",
            EventID.wolf_win => "狼人勝出",
            EventID.peasant_win => "平民勝出",
            EventID.hunter_kill => $"{TargetName()}被獵人報復",
            EventID.knight_reveal => $"{TargetName()}公佈騎士身份，查驗一位玩家的所屬陣營",
            EventID.knight_kill => $"{TargetName()}查驗到{TargetName()}屬於狼人陣營，{TargetName()}遭到淘汰並進入夜晚",
            EventID.knight_death => $"{TargetName()}查驗到{TargetName()}屬於平民陣營，{TargetName()}需以死謝罪",
            EventID.wolf_king_kill => $"{TargetName()}被狼王報復",
            EventID.night_wolf_lady_start => "狼美人選擇魅惑對象",
            EventID.wolf_lady_charm => isEmpty ? "狼美人沒有選擇魅惑對象" : $"狼美人魅惑了{TargetName()}",
            EventID.wolf_lady_kill or EventID.cupid_kill => $"{TargetName()}殉情",
            EventID.last_word_start => $"{TargetName()}發表遺言",
            EventID.day_skip or EventID.resolve_tie => "沒有人被處決",
            EventID.resolve_start => $"{string.Join(", ", target.Split(',').Select(NameOfSeat))}平票，需要再次發言",
            EventID.choose_card_start => "選擇卡牌",
            EventID.simple_start => "遊戲開始",
            EventID.simple_end => "遊戲結束",
            EventID.spy_speak => $"{TargetName()}開始發言",
            EventID.spy_kill or EventID.spy_resolve or EventID.spy_resolve_tie or EventID.spy_resolve_kill =>
                $"{roomEvent.id}: {target}",
            EventID.night_cupid_link =>
                isEmpty ? "愛神沒有選擇魅惑對象" : $"{NameOf(target.Split(',')[0])}與{NameOf(target.Split(',')[^1])}連為情侶",
            EventID.sheriff_enter_none or EventID.sheriff_enter_all => "沒有選出警長",
            EventID.sheriff_assign => isEmpty ? "沒有選出警長" : $"{TargetName()}選出警長",
            _ => null,
        };

        string TargetName() => NameOf(target);

        string NameOfSeat(string number) => NameOf(int.TryParse(number, out var pid) ? pid : 0);
    }
}
