using Frolix.Engine;
using Frolix.Online;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

/// <summary>Returns to the room of a result that is still shown.</summary>
public sealed partial class MenuController
{
    /// <summary>Seconds between two attempts to find the room.</summary>
    const double SearchInterval = 3;

    /// <summary>The number of the current search. Earlier searches stop.</summary>
    int currentSearch;

    /// <summary>The screen of the room, even if others cover it. Null if there is none.</summary>
    internal RoomScreen? CurrentRoomScreen => viewController.l_menuStack
        .Select(entry => viewController.GetComponent(entry.view))
        .OfType<RoomScreen>()
        .FirstOrDefault();

    /// <summary>Searches for the last room in the background while its result is still shown, and then returns to it.</summary>
    internal async Task FindAndRejoinRoom()
    {
        for (var search = ++currentSearch; IsWanted(search); await Clocks.Delay(SearchInterval))
        {
            var response = await user.room.JoinGame(user.data.lastJoinedRoomGame, user.data.lastJoinedRoom);
            if (!response.failed)
            {
                // The player is already in the room of the invitation.
                if (HasView(UIView.Wolf_Join_Dlink) && unansweredInvitations.FirstOrDefault()?.LeadsTo(user.room) == true)
                    RoomQuestion.Back();
                CurrentRoomScreen?.Refresh(response);
                return;
            }

            if (response.code != ResponseCode.DISCONNECTED)
                user.room.Leave();
            if (response.code == ResponseCode.ROOM_NOT_FOUND)
                user.data.ForgetRoom();
        }

        bool IsWanted(int search) =>
            search == currentSearch
            && !IsAskedToReturn
            && CurrentRoomScreen != null
            && user.room.HasLeft()
            && user.data.SavedRoom();
    }

    /// <summary>
    /// Called when the player wants to leave the result or follows a friend, and when the computer goes to sleep.
    /// </summary>
    internal void StopSearch()
    {
        CancelRejoin();
        currentSearch++;
        user.room.Leave();
    }

    /// <summary>Opens the lobby, even if the others are still looking at their results.</summary>
    void GoToLobby()
    {
        if (OnlineGame.Find(user.room.settings.game) is { } game && user.room.roomStatus.status == game.EndedStatus)
            GoTo(game.Lobby);
        else
            Refresh();
    }
}
