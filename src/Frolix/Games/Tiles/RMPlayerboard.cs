using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Tiles;

/// <summary>
/// The players beside the board, in the order of their turns.
/// The player on this device is at the bottom, next to the rack.
/// </summary>
sealed class RMPlayerboard : Widget
{
    const float Gap = 20, MaxItemHeight = 156;

    /// <summary>Seconds. If another player's turn began longer ago, its sound would announce nothing new.</summary>
    const double NewTurnTime = 2;

    /// <summary>By seat.</summary>
    readonly SortedDictionary<int, RummiPlayingItem> items = [];

    public RMPlayerboard()
    {
        Anchor = Anchor.FillCentre;
        Width = RMTray.PlayersWidth;
        this.Tweens["leave"] = [Tween.Fade(this, 1, 0, Motion.Quick)];
    }

    static WolfRoom room => user.room;

    protected override bool IsDrawn => false;

    public void Init()
    {
        Clear();
        items.Clear();
        var seats = room.d_playerInfos.Count;
        // The order starts after the player on this device.
        foreach (var info in room.d_playerInfos.Values.OrderBy(info => (info.pid - room.self_pid + seats - 1) % Math.Max(1, seats)))
            Add(items[info.pid] = new RummiPlayingItem(info.uid));
        RefreshProfiles();
        Refresh(noSound: true);
    }

    /// <summary>Updates names and pictures from the room. Players who have left the room keep their last ones.</summary>
    public void RefreshProfiles()
    {
        foreach (var item in items.Values)
            item.RefreshProfile(room.d_players.GetValueOrDefault(item.uid) ?? item.Player);
    }

    /// <summary>The players by seat, even if they have left the room.</summary>
    public Dictionary<int, Wolf.Player> PlayersBySeat => items.ToDictionary(item => item.Key, item => item.Value.Player);

    public RummiPlayingItem? Item(int seat) => items.GetValueOrDefault(seat);

    /// <summary>Updates the turn, the time and the number of tiles. Called in every frame.</summary>
    public void Refresh(bool noSound)
    {
        var status = room.roomStatus;
        foreach (var (seat, item) in items)
        {
            var hasTurn = status.turn == seat && status.state == Wolf.StateID.rummi_play_card;
            var isNews = seat == room.self_pid || room.TimeElasped_s < NewTurnTime;
            if (hasTurn && !item.HasTurn && !noSound && isNews)
                AudioSet.playSFX("rmTurn");
            if (hasTurn && !item.HasTurn && seat == room.self_pid)
                JUtils.Vibrate_Long();

            item.HasTurn = hasTurn;
            item.SetTime(hasTurn ? SecondsLeft : -1);
            item.SetLeft(status.rummiHands_current?.GetValueOrDefault(seat)?.Count ?? 0);
        }
    }

    /// <summary>
    /// The time that is left in the turn, without the extra time that the host adds; -1 for no clock.
    /// An absent player has a clock even in a game without a time limit.
    /// </summary>
    static int SecondsLeft
    {
        get
        {
            var limit = room.settings.rummi_turn_time;
            if (room.StateFinished || limit == -1 && !room.StateExpired)
                return -1;
            var left = limit == -1
                ? room.TimeLeftFor(0)
                : Math.Min(limit, new RMRules(room).Rummi_TimeLeft() - WolfRoom.k("rummi_extra_time"));
            return (int)Math.Max(0, left / 1000);
        }
    }

    protected override void ArrangeChildren()
    {
        var count = Children.Count;
        var height = Math.Min(MaxItemHeight, (Size.Y - Gap * (count - 1)) / Math.Max(1, count));
        for (var i = 0; i < count; i++)
        {
            var isSelf = ((RummiPlayingItem)Children[i]).uid == room.self_uid;
            var top = isSelf ? Size.Y - height : i * (height + Gap);
            PlaceChild((Widget)Children[i], new Vector2(0, Size.Y / 2 - top - height / 2), new Vector2(Size.X, height));
        }
    }
}
