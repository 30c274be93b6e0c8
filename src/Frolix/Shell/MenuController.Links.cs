using Frolix.Engine;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

/// <summary>Invitations to a room of any game, and codes of rooms that belong to another game than the one they were typed for.</summary>
public sealed partial class MenuController
{
    void _onDynamicLink(string link)
    {
        if (b_require_update || Invitation.Parse(link) is not { } invitation)
            return;
        if (invitation.Game == GameID.remote)
        {
            user.remote_menu.Open();
            user.remote_menu.ShowRedirect(InvitationText("remote", invitation), invitation);
            user.links.ConsumeDLink();
            return;
        }
        if (Playable(invitation.Game) is not { } game)
            return;
        user.links.ConsumeDLink();
        if (invitation.LeadsTo(user.room))
            return;
        if (user.room.HasLeft())
            user.data.ForgetRoom();
        // Another server hears nothing before the player has agreed.
        RoomQuestion.Init(InvitationText(game.InvitedTexts, invitation), invitation.Room, invitation.Game, check: !invitation.IsElsewhere, () => JoinByLink(invitation));
        Open(UIView.Wolf_Join_Dlink);
    }

    static string InvitationText(string texts, Invitation invitation)
    {
        var text = invitation.Name.Length == 0 || invitation.Name == user.loc("default_player")
            ? user.loc($"{texts}_dlink_join_unknown")
            : user.loc($"{texts}_dlink_join", invitation.Name);
        var leaves = IsInRoom ? "_leave" : "";
        return invitation.IsElsewhere ? $"{text}\n{user.loc($"Wolf_Join_Dlink_server{leaves}", invitation.Server)}" : text;
    }

    /// <summary>In a game's room or a voice room, which going to another server would cost.</summary>
    internal static bool IsInRoom => !user.room.HasLeft() || !user.remote.HasLeft();

    /// <summary>Plays where the invitation leads.</summary>
    internal void GoToServer(Invitation invitation)
    {
        if (invitation.IsElsewhere)
            GoToServer(invitation.Server);
    }

    /// <summary>Friends find each other's rooms on one server only, so those on the last one are left.</summary>
    /// <param name="server">Empty for the player's own.</param>
    internal void GoToServer(string server)
    {
        if (!user.room.HasLeft())
            Wolf_Quit(currentBaseViewEnum);
        else
            user.room.Leave(); // one may just be being entered
        user.remote_menu.Leave();
        Servers.Visit(server);
        ConnectionTester.Instance.TestConnection().Forget();
    }

    /// <summary>Offers to join a room in the game that it belongs to.</summary>
    public void RoomRedirect(string room, GameID gameID)
    {
        if (Playable(gameID) is not { } game)
            return;
        RoomQuestion.Init(user.loc(game.RedirectText), room, gameID, check: false);
        Open(UIView.Wolf_Join_Dlink);
    }

    /// <summary>The game of a room that somebody wants to join; null when it can't be played here.</summary>
    OnlineGame? Playable(GameID game)
    {
        if (OnlineGame.Find(game) is { } known && getComp(known.Main) != null)
            return known;
        Log.Error($"There is no way into a room of {game}: no stall leads to it.");
        return null;
    }

    /// <summary>Goes to the game's own screen, where one may still change name and picture before joining.</summary>
    void JoinByLink(Invitation invitation)
    {
        var main = OnlineGame.Find(invitation.Game)!.Main;
        StopAllGames();
        user.data.ForgetRoom();
        GoToServer(invitation);
        (getComp(main) as IEntryScreen)?.InitDlink(invitation.Room, invitation.Game);
        Rebuild(UIView.Title, UIView.ChooseGame, main);
    }
}
