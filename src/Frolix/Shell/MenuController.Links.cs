using Frolix.Engine;
using Frolix.Online;
using Frolix.Room;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

/// <summary>Invitations to the rooms of all games, and codes that were typed for the wrong game.</summary>
public sealed partial class MenuController
{
    /// <summary>The invitations that the player has opened but not answered yet.</summary>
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
        // Several friends may invite the player to the same room.
        if (!unansweredInvitations.Exists(one => one with { Name = invitation.Name } == invitation))
            unansweredInvitations.Add(invitation);
        AskAboutInvitation();
    }

    /// <summary>
    /// Asks about the next invitation, unless another question about rooms is open or a room is being rejoined.
    /// If the question closes without an answer, it opens again later.
    /// The question about returning to the last room is replaced, because that room may not exist any more.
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
        // If the invitation names another server, that server gets no request before the player has agreed.
        RoomQuestion.Init(
            GetQuestion(), invitation.Room, invitation.Game,
            check: !invitation.IsOnOtherServer, () => Accept(invitation).Forget(), cancel: Decline);
        // The player's game may end while the question is open.
        RoomQuestion.GetQuestion = GetQuestion;
        OpenRoomQuestion();

        string GetQuestion() => InvitationText(OnlineGame.Find(invitation.Game)!.InvitationTextPrefix, invitation);

        void Decline()
        {
            unansweredInvitations.Remove(invitation);
            if (!user.room.HasLeft())
                return;
            // A player who declines an invitation to the last room isn't asked again to return to that room.
            // If a result of the room is still shown, the player decides when leaving the result.
            if (CurrentRoomScreen == null && invitation.LeadsTo(user.data.lastJoinedRoom))
                user.data.ForgetRoom();
            reopenQuestion?.Invoke();
        }
    }

    /// <summary>The player leaves the current room or round only if the new room can be entered.</summary>
    async Task Accept(Invitation invitation)
    {
        if (!await RoomQuestion.CheckInvitation(invitation))
            return;
        unansweredInvitations.Remove(invitation);
        JoinByLink(invitation);
    }

    string InvitationText(string keyPrefix, Invitation invitation)
    {
        var text = invitation.Name.Length == 0 || invitation.Name == user.loc("default_player")
            ? user.loc($"{keyPrefix}_dlink_join_unknown")
            : user.loc($"{keyPrefix}_dlink_join", invitation.Name);
        if (invitation.IsOnOtherServer && !ServerFinder.IsInHomeNetwork(invitation.Server))
            text += $"\n{user.loc("Wolf_Join_Dlink_server", invitation.Server)}";
        // The voice room stays open beside a game.
        if (invitation.Game == GameID.remote)
            return text;
        return HasResultToSave ? $"{text}\n{user.loc("Wolf_Join_Dlink_leaves_result")}"
            : IsGameRunning ? $"{text}\n{user.loc("Wolf_Join_Dlink_leaves")}"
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

    /// <summary>The game of a room. Null if it can't be played here.</summary>
    OnlineGame? FindPlayableGame(GameID game)
    {
        if (OnlineGame.Find(game) is { } known && getComp(known.Main) != null)
            return known;
        Log.Error($"There is no way into a room of {game}: no stall leads to it.");
        return null;
    }

    /// <summary>
    /// Opens the entry screen of the game, where the player can still change name and picture before joining.
    /// </summary>
    void JoinByLink(Invitation invitation)
    {
        var main = OnlineGame.Find(invitation.Game)!.Main;
        StopAllGames();
        user.data.ForgetRoom();
        (getComp(main) as IEntryScreen)?.InitDlink(invitation.Room, invitation.Game);
        ReplaceViews(UIView.Title, UIView.ChooseGame, main);
        // The menu of the voice room stays open while it asks about an invitation.
        if (!user.remote_menu.IsAsking)
            user.remote_menu.Close();
    }
}
