using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Games.Tiles;

/// <summary>Shows the result of a stored game.</summary>
sealed class RMHistoryComponent : GenericMenuViewComponent, IHistoryScreen
{
    readonly RMLeaderboard leaderboard = new() { Anchor = Anchor.Fill };
    TopBar top = null!;

    protected override Widget Layout() => new StagePanel(RM.Online.Hue)
    {
        Glow = new(0, 640),
        Top = top = new TopBar(RM.Online.Title) { BackButton = { Type = nameof(UIBtn.Back), Active = true } },
        Content = [leaderboard],
    };

    /// <summary>If the game can't be read, the screen stays as it was.</summary>
    public void Init(string id)
    {
        if (user.data.GetHistoryData(id) is not { game: Wolf.GameID.rummi } game)
            return;
        top.Subtitle.Text = game.name;
        leaderboard.UpdateElements(
            game.roomStatus?.rummiHands_current,
            (item, seat) => item.SetProfile(game.PlayerProfile(game.UID(seat))));
    }
}
