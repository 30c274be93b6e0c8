using Frolix.Engine;
using Frolix.Online;
using Frolix.Room;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

/// <summary>Invitations to a room of any game, and codes of rooms that belong to another game than the one they were typed for.</summary>
public sealed partial class MenuController
{
    /// <summary>Invitations that the player has opened and not answered yet.</summary>
    readonly List<Invitation> unansweredInvitations = [];

    void _onDynamicLink(string link)
    {
        if (b_require_update || Invitation.Parse(link) is not { } invitation)
            return;
        if (invitation.Game == GameID.remote)
        {
            PauseGame();
            user.remote_menu.Open();
            user.remote_menu.ShowRedirect(InvitationText("remote", invitation), invitation);
            user.links.ConsumeDLink();
            return;
        }

        if (FindPlayableGame(invitation.Game) == null)
            return;
        user.links.ConsumeDLink();
        // Several friends may ask into the same room.
        if (!unansweredInvitations.Exists(one => one with { Name = invitation.Name } == invitation))
            unansweredInvitations.Add(invitation);
        AskAboutInvitation();
    }

    /// <summary>
    /// Asks about an invitation as soon as nothing else is asked about rooms, and no way back into one is under way.
    /// What takes the question away before there is an answer only puts it off.
    /// The question about the way back, which may lead nowhere, makes room for it.
    /// </summary>
    void AskAboutInvitation()
    {
        unansweredInvitations.RemoveAll(one => one.LeadsTo(user.room));
        if (b_require_update || b_suspending)
            return;
        if (HasView(UIView.Wolf_Join_Dlink) && !IsAskedToReturn)
            return;

        var reopenQuestion = IsAskedToReturn ? reopenReturnQuestion : null;
        if (unansweredInvitations.Find(one => reopenQuestion == null || !one.LeadsTo(RoomQuestion.Room)) is not { } invitation)
            return;
        // Another server hears nothing before the player has agreed.
        RoomQuestion.Init(
            InvitationText(OnlineGame.Find(invitation.Game)!.InvitationTextPrefix, invitation), invitation.Room, invitation.Game,
            check: !invitation.IsOnOtherServer, () => Accept(invitation).Forget(), cancel: Decline);
        OpenRoomQuestion();

        void Decline()
        {
            unansweredInvitations.Remove(invitation);
            if (!user.room.HasLeft())
                return;
            // At the start it came before the way back into the last room, which may be the same.
            // A result that has outlived its room asks about that when it is left.
            if (CurrentRoomScreen == null && invitation.LeadsTo(user.data.lastJoinedRoom))
                user.data.ForgetRoom();
            reopenQuestion?.Invoke();
        }
    }

    /// <summary>Nobody leaves a room or a round for a room that can't be entered.</summary>
    async Task Accept(Invitation invitation)
    {
        if (!await RoomQuestion.CheckInvitation(invitation))
            return;
        unansweredInvitations.Remove(invitation);
        JoinByLink(invitation);
    }

    static string InvitationText(string keyPrefix, Invitation invitation)
    {
        var text = invitation.Name.Length == 0 || invitation.Name == user.loc("default_player")
            ? user.loc($"{keyPrefix}_dlink_join_unknown")
            : user.loc($"{keyPrefix}_dlink_join", invitation.Name);
        return invitation.IsOnOtherServer && !ServerFinder.IsInHomeNetwork(invitation.Server)
            ? $"{text}\n{user.loc("Wolf_Join_Dlink_server", invitation.Server)}"
            : text;
    }

    /// <summary>Offers to join a room in the game that it belongs to.</summary>
    public void RoomRedirect(string room, GameID gameID)
    {
        if (FindPlayableGame(gameID) is not { } game)
            return;
        RoomQuestion.Init(user.loc(game.RedirectTextKey), room, gameID, check: false);
        OpenRoomQuestion();
    }

    /// <summary>The game of a room that somebody wants to join; null when it can't be played here.</summary>
    OnlineGame? FindPlayableGame(GameID game)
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
        (getComp(main) as IEntryScreen)?.InitDlink(invitation.Room, invitation.Game);
        ReplaceViews(UIView.Title, UIView.ChooseGame, main);
        // An invitation to talk is still to be answered there.
        if (!user.remote_menu.IsAsking)
            user.remote_menu.Close();
    }
}
