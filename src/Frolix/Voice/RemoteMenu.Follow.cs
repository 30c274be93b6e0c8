using Frolix.Engine;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Voice;

/// <summary>From the voice room to a friend's game.</summary>
partial class RemoteMenu
{
    /// <summary>Goes to the game that a friend is playing.</summary>
    /// <param name="at">Where it is, as the friend says.</param>
    public async Task Follow(Wolf.GameID game, string code, string? at = null, string friend = "")
    {
        if (go_loading.Active || OnlineGame.Find(game) is not { } known || user.menu.getComp(known.Main) == null)
            return;
        if (user.serverFinder.TryAskBeforeJoining(game, code, at, friend))
            return;

        go_loading.Active = true;
        Wolf.ResponseCode error;
        try
        {
            // The friend may sit in another house.
            var isGone = ServerFinder.IsInHomeNetwork(user.envars.ServerIPForJoining(code).Server) && await user.serverFinder.Find(code) == null;
            error = isGone ? Wolf.ResponseCode.ROOM_NOT_FOUND : await ChangeGameRoom(game, code);
        }
        finally
        {
            go_loading.Active = false;
        }

        if (error == Wolf.ResponseCode.OK)
        {
            Close();
            Preferences.SetString(known.LastRoomKey, user.room.ID);
            user.menu.Refresh();
        }
        else if (error == Wolf.ResponseCode.ROOM_NOT_FOUND)
        {
            RoomEntry.ShowRoomNotFound();
        }
        else
        {
            user.dialog.Show(Wolf.Helper.ErrorString(error), null);
        }
    }

    /// <summary>Changes the game room. When that can't be, the player is in the same one as before.</summary>
    static async Task<Wolf.ResponseCode> ChangeGameRoom(Wolf.GameID game, string code)
    {
        var (oldGame, oldRoom) = user.room.HasLeft() ? (Wolf.GameID.none, "") : (user.room.settings.game, user.room.ID);
        if (oldRoom.Length > 0)
        {
            if (await user.room.CheckRoom(game, code) is not Wolf.ResponseCode.OK and var error)
                return error;
            // Its line may have broken meanwhile, and the way back there is under way.
            if (user.room.HasLeft())
                return Wolf.ResponseCode.DISCONNECTED;
            MenuController.QuitRoom();
            // Until the player is in the other one.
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
