using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Online;

/// <summary>Leads into a room from a screen on which one says who one is: finds it and enters, one room at a time.</summary>
/// <param name="room">The room that is entered, and left when it can't be.</param>
/// <param name="showBusy">Gets the key of what is being done; empty when it is done.</param>
sealed class RoomEntry(ProfilePicSelector profile, Func<SharedRoom> room, Action<string> showBusy)
{
    /// <summary>Counts what the screen was set up and asked for, so that an answer that comes too late does nothing.</summary>
    int currentAttempt;

    bool isBusy;

    /// <summary>Null when that was not possible or is no longer wanted.</summary>
    /// <param name="code">Of the room, which may be on a friend's computer; empty where that is known.</param>
    /// <param name="server">The one that an invitation names; may be empty.</param>
    public async Task<Wolf.Response?> Enter(
        string key, Func<Task<Wolf.Response>> enter,
        bool checksConnection = true, string code = "", string server = "")
    {
        if (isBusy || !profile.AskForName())
            return null;

        // A room beside another one opens where that is.
        var isAlone = code.Length == 0 && user.room.HasLeft() && user.remote.HasLeft();
        if (isAlone && user.serverFinder.NeedsServerChoice)
        {
            // One of the two is where the last room was, the other is what the settings say.
            var areAtLastServer = await AskIfFriendsAreElsewhere() == (ServerFinder.FriendsServer != null);
            ServerFinder.ChooseServer(areAtLastServer ? user.serverFinder.ServerOverride : null);
        }
        if (room() == user.room)
            user.menu.CancelRejoin();

        var attempt = ++currentAttempt;
        SetBusy(key);
        try
        {
            if (user.serverFinder.ServerOf(code) == null)
                await user.envars.WaitForVariables();
            if (attempt != currentAttempt)
                return null;

            // Only the server that has the room hears of the player.
            var isFound = code.Length > 0 && await user.serverFinder.Find(code, server) != null;
            if (attempt != currentAttempt)
                return null;

            var isUnreachable = checksConnection && (isAlone || code.Length > 0) && !isFound && await IsServerUnreachable();
            if (attempt != currentAttempt)
                return null;

            // That may take as long as the server's start.
            var isPortTaken = isAlone && user.envars.ServerIP.Server == LocalServer.Address && await LocalServer.IsPortUsedByOtherProgram();
            if (attempt != currentAttempt)
                return null;

            if (isUnreachable)
            {
                ShowServerError(code);
                return null;
            }
            if (isPortTaken)
            {
                user.dialog.Show(user.loc("Main_port_taken", LocalServer.Port), null);
                return null;
            }

            var response = await enter();
            return attempt == currentAttempt && response.code != Wolf.ResponseCode.DISCONNECTED ? response : null;
        }
        finally
        {
            if (attempt == currentAttempt)
                SetBusy("");
        }
    }

    /// <summary>The friends may sit at one's own table, or elsewhere. Without an answer it never ends.</summary>
    static Task<bool> AskIfFriendsAreElsewhere()
    {
        var answer = new TaskCompletionSource<bool>();
        user.dialog.Choose(
            "Main_server_again",
            "Main_server_there", () => answer.SetResult(true),
            "Main_server_here", () => answer.SetResult(false));
        return answer.Task;
    }

    /// <summary>The player's server is out of reach, also at a second look: the line may just be back.</summary>
    static async Task<bool> IsServerUnreachable()
    {
        if (ConnectionTester.Instance is { b_testedConnection: true, b_hasConnection: false } tester)
            await tester.TestConnection();
        return ConnectionTester.Instance is { b_testedConnection: true, b_hasConnection: false };
    }

    /// <param name="code">Of the room; empty for a new one.</param>
    static void ShowServerError(string code)
    {
        // All may sit in one house. Whose own network is gone only waits for that.
        if (code.Length == 0 && !user.serverFinder.HasNoHomeNetwork && !user.serverFinder.IsOwnServer(user.envars.ServerIP.Server))
        {
            user.dialog.Ask(
                "Main_server_gone",
                () => ServerFinder.ChooseServer(ServerFinder.FriendsServer == null ? new(LocalServer.Address) : null));
        }
        else
        {
            user.dialog.Show(Wolf.Helper.ErrorString(Wolf.ResponseCode.TIMEOUT), null);
        }
    }

    /// <summary>Nobody waits for a room any more.</summary>
    public void Cancel()
    {
        if (!isBusy)
            return;
        room().Leave();
        Reset();
    }

    /// <summary>Whatever was under way is somebody else's business now.</summary>
    public void Reset()
    {
        currentAttempt++;
        SetBusy("");
    }

    /// <param name="code">Of the room; empty for a new one.</param>
    public void ShowError(Wolf.Response response, string code = "")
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
            ShowServerError(code);
        else if (response.code == Wolf.ResponseCode.ROOM_NOT_FOUND)
            ShowRoomNotFound();
        else
            user.dialog.Show(Wolf.Helper.ErrorString(response), null);
    }

    internal static void ShowRoomNotFound()
    {
        var text = user.loc(user.serverFinder.HasNoHomeNetwork ? "Main_no_network" : "Main_room_not_here");
        user.dialog.Show2(1600, 560, (int)Theme.H3, text, null, null, null);
    }

    void SetBusy(string key)
    {
        isBusy = key.Length > 0;
        showBusy(key);
    }
}
