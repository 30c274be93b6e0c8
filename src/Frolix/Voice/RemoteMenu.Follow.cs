using Frolix.Engine;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Voice;

/// <summary>Follows friends from the voice room to their games.</summary>
partial class RemoteMenu
{
    /// <summary>Goes to the game that a friend is playing. Asks first if the player would lose something.</summary>
    /// <param name="serverAddress">The address of the room's server, as the friend's device has sent it.</param>
    public void Follow(Wolf.GameID game, string code, string? serverAddress = null, string friend = "")
    {
        if (go_loading.Active || OnlineGame.Find(game) is not { } known || user.menu.getComp(known.Main) == null)
            return;
        // This question also says what the player would lose.
        if (user.serverFinder.TryAskBeforeJoining(game, code, serverAddress, friend))
            return;
        user.menu.LeaveGameTo(() => GoToRoom(known, code).Forget(), user.loc("Remote_Lobby_follow_ask", friend));
    }

    async Task GoToRoom(OnlineGame game, string code)
    {
        go_loading.Active = true;
        Wolf.ResponseCode error;
        try
        {
            // An address in a home network may belong to the friend's home instead of this one.
            var isGone = ServerFinder.IsRoomInHomeNetwork(code) && await user.serverFinder.Find(code) == null;
            error = isGone ? Wolf.ResponseCode.ROOM_NOT_FOUND : await ChangeGameRoom(game.Game, code);
        }
        finally
        {
            go_loading.Active = false;
        }

        if (error == Wolf.ResponseCode.OK)
        {
            Close();
            Preferences.SetString(game.LastRoomKey, user.room.ID);
            user.menu.Refresh();
        }
        else if (error == Wolf.ResponseCode.ROOM_NOT_FOUND)
        {
            RoomEntry.ShowRoomNotFound();
        }
        else
        {
            user.dialog.Show(Wolf.Helper.ErrorString(error, code), null);
        }
    }

    /// <summary>Changes to another game room. If that fails, the player returns to the previous room.</summary>
    static async Task<Wolf.ResponseCode> ChangeGameRoom(Wolf.GameID game, string code)
    {
        var (oldGame, oldRoom) = user.room.HasLeft() ? (Wolf.GameID.none, "") : (user.room.settings.game, user.room.ID);
        if (oldRoom.Length > 0)
        {
            if (await user.room.CheckRoom(game, code) is not Wolf.ResponseCode.OK and var error)
                return error;
            // The connection to the old room may have been lost meanwhile, and the app may already be rejoining the room.
            if (user.room.HasLeft())
                return Wolf.ResponseCode.DISCONNECTED;
            MenuController.QuitRoom();
            // The old room stays saved until the player is in the new one.
            user.data.SaveRoom(oldRoom, oldGame);
        }
        else
        {
            user.menu.StopSearch();
        }

        var response = await user.room.JoinGame(game, code);
        if (!response.failed)
            return Wolf.ResponseCode.OK;

        if (oldRoom.Length == 0)
        {
            user.room.Leave();
            user.menu.FindAndRejoinRoom().Forget();
            return response.code;
        }
        if (!(await user.room.JoinGame(oldGame, oldRoom)).failed)
            user.menu.Refresh();
        else
            user.menu.Wolf_Disconnected();
        return response.code;
    }
}
