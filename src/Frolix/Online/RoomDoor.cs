using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Online;

/// <summary>Leads into a room from a screen on which one says who one is: finds it and enters, one room at a time.</summary>
/// <param name="room">The room that is entered, and left when it can't be.</param>
/// <param name="showBusy">Gets the key of what is being done; empty when it is done.</param>
sealed class RoomDoor(ProfilePicSelector profile, Func<SharedRoom> room, Action<string> showBusy)
{
    /// <summary>Counts what the screen was set up and asked for, so that an answer that comes too late does nothing.</summary>
    int visit;

    bool isBusy;

    /// <summary>Null when that was not possible or is no longer wanted.</summary>
    /// <param name="code">Of the room, which may be on a friend's computer; empty where that is known.</param>
    /// <param name="server">The one that an invitation names; may be empty.</param>
    public async Task<Wolf.Response?> Enter(
        string key, Func<Task<Wolf.Response>> enter,
        bool needsTest = true, string code = "", string server = "")
    {
        if (isBusy || !profile.AskForName())
            return null;

        // A room beside another one opens where that is.
        var isAlone = code.Length == 0 && user.room.HasLeft() && user.remote.HasLeft();
        if (isAlone && user.places.IsUndecided)
        {
            // One of the two is where the last room was, the other is what the settings say.
            var areStillThere = await AreFriendsElsewhere() == (RoomPlaces.Friends != null);
            RoomPlaces.Choose(areStillThere ? user.places.Next : null);
        }
        if (room() == user.room)
            user.menu.EndWayBack();

        var here = ++visit;
        Show(key);
        try
        {
            if (user.places.PlaceOf(code) == null)
                await user.envars.FindServer();
            if (here != visit)
                return null;

            // Only the server that has the room hears of the player.
            var isFound = code.Length > 0 && await user.places.Find(code, server) != null;
            if (here != visit)
                return null;

            var isCutOff = needsTest && (isAlone || code.Length > 0) && !isFound && await IsCutOff();
            if (here != visit)
                return null;

            // That may take as long as the server's start.
            var isKeptOut = isAlone && user.envars.ServerIP.Server == LocalServer.Address && await LocalServer.IsKeptOut();
            if (here != visit)
                return null;

            if (isCutOff)
            {
                SaySilence(code);
                return null;
            }
            if (isKeptOut)
            {
                user.dialog.Show(user.loc("Main_port_taken", LocalServer.Port), null);
                return null;
            }

            var response = await enter();
            return here == visit && response.code != Wolf.ResponseCode.DISCONNECTED ? response : null;
        }
        finally
        {
            if (here == visit)
                Show("");
        }
    }

    /// <summary>The friends may sit at one's own table, or elsewhere. Without an answer it never ends.</summary>
    static Task<bool> AreFriendsElsewhere()
    {
        var answer = new TaskCompletionSource<bool>();
        user.dialog.Choose(
            "Main_server_again",
            "Main_server_there", () => answer.SetResult(true),
            "Main_server_here", () => answer.SetResult(false));
        return answer.Task;
    }

    /// <summary>The player's server is out of reach, also at a second look: the line may just be back.</summary>
    static async Task<bool> IsCutOff()
    {
        if (ConnectionTester.Instance is { b_testedConnection: true, b_hasConnection: false } tester)
            await tester.TestConnection();
        return ConnectionTester.Instance is { b_testedConnection: true, b_hasConnection: false };
    }

    /// <param name="code">Of the room; empty for a new one.</param>
    static void SaySilence(string code)
    {
        // All may sit in one house. Whose own network is gone only waits for that.
        if (code.Length == 0 && !user.places.IsAlone && !user.places.IsOwn(user.envars.ServerIP.Server))
        {
            user.dialog.Ask(
                "Main_server_gone",
                () => RoomPlaces.Choose(RoomPlaces.Friends == null ? new(LocalServer.Address) : null));
        }
        else
        {
            user.dialog.Show(Wolf.Helper.ErrorString(Wolf.ResponseCode.TIMEOUT), null);
        }
    }

    /// <summary>Nobody waits for a room any more.</summary>
    public void GiveUp()
    {
        if (!isBusy)
            return;
        room().Leave();
        Reset();
    }

    /// <summary>Whatever was under way is somebody else's business now.</summary>
    public void Reset()
    {
        visit++;
        Show("");
    }

    /// <param name="code">Of the room; empty for a new one.</param>
    public void Refuse(Wolf.Response response, string code = "")
    {
        room().Leave();

        // The other kind of room keeps the place of who is in it.
        SharedRoom other = room() == user.room ? user.remote : user.room;
        if (response.code == Wolf.ResponseCode.ALREADY_HERE && code.Equals(other.ID, StringComparison.OrdinalIgnoreCase))
            response = new() { failed = true, code = Wolf.ResponseCode.ROOM_TYPE_MISMATCH, game = other.settings.game };
        // A server that opens no room says so in the same way.
        if (code.Length == 0 && response.code == Wolf.ResponseCode.ROOM_NOT_FOUND)
            response = Wolf.Response.Failed(Wolf.ResponseCode.SERVER_ERROR);

        // Also when another server answers in its place.
        if (response.code == Wolf.ResponseCode.TIMEOUT)
            SaySilence(code);
        else if (response.code == Wolf.ResponseCode.ROOM_NOT_FOUND)
            SayNotHere();
        else
            user.dialog.Show(Wolf.Helper.ErrorString(response), null);
    }

    internal static void SayNotHere()
    {
        var text = user.loc(user.places.IsAlone ? "Main_no_network" : "Main_room_not_here");
        user.dialog.Show2(1600, 560, (int)Theme.H3, text, null, null, null);
    }

    void Show(string key)
    {
        isBusy = key.Length > 0;
        showBusy(key);
    }
}
