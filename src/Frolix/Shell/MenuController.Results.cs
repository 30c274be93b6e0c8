using Frolix.Engine;
using Frolix.Online;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

/// <summary>Back into the room of a result that its player still looks at.</summary>
public sealed partial class MenuController
{
    /// <summary>Seconds from one look for the room to the next.</summary>
    const double SearchInterval = 3;

    /// <summary>Counts the searches; only the last one goes on.</summary>
    int currentSearch;

    /// <summary>The room's screen, perhaps under others; null when there is none.</summary>
    internal RoomScreen? CurrentRoomScreen => viewController.l_menuStack
        .Select(entry => viewController.GetComponent(entry.view))
        .OfType<RoomScreen>()
        .FirstOrDefault();

    /// <summary>
    /// Looks for the last room without a word, for as long as a result has outlived it,
    /// and goes on there as after a line that has blinked.
    /// </summary>
    /// <param name="knocks">Where the next game has begun, the host hears that somebody wants to come in; once is enough.</param>
    internal async Task FindAndRejoinRoom(bool knocks = true)
    {
        for (var search = ++currentSearch; IsWanted(search); await Clocks.Delay(SearchInterval))
        {
            var response = await user.room.JoinGame(user.data.lastJoinedRoomGame, user.data.lastJoinedRoom, knocks: knocks);
            if (!response.failed)
            {
                // Nobody needs an invitation to where they are.
                if (HasView(UIView.Wolf_Join_Dlink) && unansweredInvitations.FirstOrDefault()?.LeadsTo(user.room) == true)
                    RoomQuestion.Back();
                CurrentRoomScreen?.Refresh(response);
                return;
            }

            if (response.code != ResponseCode.DISCONNECTED)
                user.room.Leave();
            if (response.code == ResponseCode.ROOM_NOT_FOUND)
                user.data.ForgetRoom();
            knocks &= response.code != ResponseCode.ROOM_ALREADY_STARTED;
        }

        bool IsWanted(int search) =>
            search == currentSearch
            && !IsAskedToReturn
            && CurrentRoomScreen != null
            && user.room.HasLeft()
            && user.data.SavedRoom();
    }

    /// <summary>The player is about to decide or to follow a friend, or the machine goes to sleep.</summary>
    internal void StopSearch()
    {
        CancelRejoin();
        currentSearch++;
        user.room.Leave();
    }

    /// <summary>Also where the others still look at their results.</summary>
    void GoToLobby()
    {
        if (OnlineGame.Find(user.room.settings.game) is { } game && user.room.roomStatus.status == game.EndedStatus)
            GoTo(game.Lobby);
        else
            Refresh();
    }
}
