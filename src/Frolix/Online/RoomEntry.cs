using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Online;

/// <summary>
/// Hosts and joins rooms for a screen on which players can choose their name and picture. Handles one room at a time.
/// </summary>
/// <param name="room">Returns the game room or the voice room. The player leaves it after an error or after cancelling.</param>
/// <param name="showBusy">
/// Called with the text key of the current task, and with an empty text when it is finished. Not called for quick tasks.
/// </param>
/// <param name="openRoom">Opens a new room. Called again after the player has agreed to play without the server.</param>
sealed class RoomEntry(ProfilePicSelector profile, Func<SharedRoom> room, Action<string> showBusy, Action openRoom)
{
    /// <summary>Seconds until a task is shown. A text that disappears immediately would only flash.</summary>
    const double BusyDelay = .3;

    /// <summary>Seconds after which the log mentions that the player is still waiting.</summary>
    const double SlowTime = 12;

    /// <summary>
    /// Increases when the screen is prepared again, or when the player enters a room or cancels.
    /// Results of earlier attempts are ignored.
    /// </summary>
    int currentAttempt;

    /// <summary>Whether a room is being entered.</summary>
    public bool IsBusy { get; private set; }

    /// <summary>Finds a server and enters a room. Null if that wasn't possible, or if the player has cancelled.</summary>
    /// <param name="code">The code of a room that may be on a friend's computer; empty if the server is known.</param>
    /// <param name="server">The server in an invitation; may be empty.</param>
    public async Task<Wolf.Response?> Enter(
        string key, Func<Task<Wolf.Response>> enter,
        bool checksConnection = true, string code = "", string server = "")
    {
        if (IsBusy || !profile.AskForName())
            return null;

        // If the player is already in a game room or voice room, a new room opens on the same server.
        var isAlone = code.Length == 0 && user.room.HasLeft() && user.remote.HasLeft();
        if (isAlone && user.serverFinder.NeedsServerChoice)
        {
            // If the friends are still where the last room was, the new room opens there too.
            // Otherwise it opens on the server in the settings.
            var areAtLastServer = await AskIfFriendsAreElsewhere() == (ServerFinder.FriendsServer != null);
            ServerFinder.ChooseServer(areAtLastServer ? user.serverFinder.ServerOverride : null);
        }
        if (room() == user.room)
            user.menu.CancelRejoin();

        var attempt = ++currentAttempt;
        SetBusy(key);
        var step = "waiting for the remote variables";
        LogIfSlow().Forget();
        try
        {
            if (user.serverFinder.ServerOf(code) == null)
                await user.envars.WaitForVariables();
            if (attempt != currentAttempt)
                return null;

            step = "searching for the room";
            // Only the server that has the room receives the player's data.
            var isFound = code.Length > 0 && await user.serverFinder.Find(code, server) != null;
            if (attempt != currentAttempt)
                return null;

            step = "testing the connection to the server";
            var isUnreachable = checksConnection && (isAlone || code.Length > 0) && !isFound && await IsServerUnreachable();
            if (attempt != currentAttempt)
                return null;

            step = "starting the server on this computer";
            // This check may have to start the server first.
            var isPortTaken = isAlone
                && user.envars.ServerIP.Server == LocalServer.Address
                && await LocalServer.IsPortUsedByOtherProgram();
            if (attempt != currentAttempt)
                return null;

            if (isUnreachable)
            {
                ShowServerError(code);
                return null;
            }
            if (isPortTaken)
            {
                Log.Warning($"Port {LocalServer.Port} is used by another program.");
                user.dialog.Show(Wolf.Helper.CreateMessage("Main_port_taken", LocalServer.Port), null);
                return null;
            }

            step = "entering the room";
            var response = await enter();
            return attempt == currentAttempt && response.code != Wolf.ResponseCode.DISCONNECTED ? response : null;
        }
        finally
        {
            if (attempt == currentAttempt)
                SetBusy("");
        }

        async Task LogIfSlow()
        {
            await Clocks.Delay(SlowTime);
            if (IsBusy && attempt == currentAttempt)
                Log.Warning($"The player has been waiting for {SlowTime} s to enter a room. The app is still {step}.");
        }
    }

    /// <summary>
    /// Asks whether the friends are elsewhere or at the same table. The task never ends if the player doesn't answer.
    /// </summary>
    static Task<bool> AskIfFriendsAreElsewhere()
    {
        var answer = new TaskCompletionSource<bool>();
        user.dialog.Choose(
            "Main_server_again",
            "Main_server_there", () => answer.SetResult(true),
            "Main_server_here", () => answer.SetResult(false));
        return answer.Task;
    }

    /// <summary>
    /// Whether the player's server can't be reached.
    /// Tests the connection again first, because it may just have returned.
    /// </summary>
    static async Task<bool> IsServerUnreachable()
    {
        if (ConnectionTester.Instance is { b_testedConnection: true, b_hasConnection: false } tester)
            await tester.TestConnection();
        return ConnectionTester.Instance is { b_testedConnection: true, b_hasConnection: false };
    }

    /// <param name="code">The room's code; empty for a new room.</param>
    void ShowServerError(string code)
    {
        // The friends may be at the same place, and can play without this server.
        // If this computer has no network at all, the player has to wait.
        if (code.Length == 0
            && !user.serverFinder.HasNoHomeNetwork
            && !user.serverFinder.IsOwnServer(user.envars.ServerIP.Server))
        {
            Log.Notice("The player is asked \"Main_server_gone\".");
            user.dialog.Ask("Main_server_gone", () =>
            {
                ServerFinder.ChooseServer(ServerFinder.FriendsServer == null ? new(LocalServer.Address) : null);
                openRoom();
            });
        }
        else
        {
            user.dialog.Show(Wolf.Helper.ErrorString(Wolf.ResponseCode.TIMEOUT, code), null);
        }
    }

    /// <summary>Cancels the current attempt and leaves the room.</summary>
    public void Cancel()
    {
        if (!IsBusy)
            return;
        room().Leave();
        Reset();
    }

    /// <summary>Ignores the result of the current attempt, without leaving the room.</summary>
    public void Reset()
    {
        currentAttempt++;
        SetBusy("");
    }

    /// <param name="code">The room's code; empty for a new room.</param>
    public void ShowError(Wolf.Response response, string code = "")
    {
        room().Leave();

        // The server refuses a second connection of the same player.
        // The code may belong to the player's current voice room or game room.
        SharedRoom other = room() == user.room ? user.remote : user.room;
        if (response.code == Wolf.ResponseCode.ALREADY_HERE && code.Equals(other.ID, StringComparison.OrdinalIgnoreCase))
        {
            user.dialog.Show(Wolf.Helper.CreateMessage("error_already_in_room", user.loc($"game_{other.settings.game}")), null);
            return;
        }

        // A server that can't open a new room gives the same response.
        if (code.Length == 0 && response.code == Wolf.ResponseCode.ROOM_NOT_FOUND)
            response = Wolf.Response.Failed(Wolf.ResponseCode.SERVER_ERROR);

        // A timeout can also mean that another server has this address now.
        if (response.code == Wolf.ResponseCode.TIMEOUT)
            ShowServerError(code);
        else if (response.code == Wolf.ResponseCode.ROOM_NOT_FOUND)
            ShowRoomNotFound();
        else
            user.dialog.Show(Wolf.Helper.ErrorString(response), null);
    }

    internal static void ShowRoomNotFound()
    {
        var text = Wolf.Helper.CreateMessage(user.serverFinder.HasNoHomeNetwork ? "Main_no_network" : "Main_room_not_here");
        user.dialog.Show2(1600, 560, (int)Theme.H3, text, null, null, null);
    }

    void SetBusy(string key)
    {
        IsBusy = key.Length > 0;
        if (IsBusy)
            ShowBusyLater(key).Forget();
        else
            showBusy("");
    }

    async Task ShowBusyLater(string key)
    {
        var attempt = currentAttempt;
        await Clocks.Delay(BusyDelay);
        if (IsBusy && attempt == currentAttempt)
            showBusy(key);
    }
}
