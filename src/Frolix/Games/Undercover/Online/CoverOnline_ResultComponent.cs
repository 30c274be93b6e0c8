using Frolix.Framework;
using Frolix.Online;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Games.Undercover;

/// <summary>The result of an online game. Each player can return to the lobby at any time.</summary>
sealed class CoverOnline_ResultComponent : ResultScreen
{
    readonly PlayAgainButton btn_quit = new(ReturnToLobby) { Anchor = Engine.Anchor.Right, Width = 480 };

    protected override IReadOnlyList<Button> Buttons => [btn_quit];

    protected internal override bool LeavesForGood => true;

    protected override TopBar CreateTopBar() => new(CoverOnline.Online.Title)
    {
        BackTapped = ReturnToLobby,
        Right = [VoiceButtons.ForGames(), new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
    };

    static void ReturnToLobby() => user.menu.LeaveResult();

    /// <summary>
    /// Call this as soon as the game has ended,
    /// because the host may return the room to its lobby before this player sees the result.
    /// </summary>
    public void Init()
    {
        var room = user.room;
        var winner = room.roomStatus.target == $"{CoverGame.Role.Cover}" ? CoverGame.Role.Cover : CoverGame.Role.Normal;
        Fill(
            winner,
            [
                .. room.d_playerInfos.Values
                    .Where(info => room.d_players.ContainsKey(info.uid))
                    .Select(info => (room.Player(info.uid).Face(), CoverOnline.RoleOf(info.job) ?? CoverGame.Role.Normal)),
            ],
            role => CoverOnline.WordOf(role),
            room.settings.whites > 0);
    }
}
