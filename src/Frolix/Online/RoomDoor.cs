using Frolix.Engine;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Online;

/// <summary>Leads into a room from a screen on which one says who one is: publishes the profile and enters, one room at a time.</summary>
/// <param name="room">The room that is entered, and left when it can't be.</param>
/// <param name="showBusy">Gets the key of what is being done; empty when it is done.</param>
sealed class RoomDoor(ProfilePicSelector profile, Func<SharedRoom> room, Action<string> showBusy)
{
    /// <summary>Seconds for which a photo on its way keeps the player waiting. It goes on, and the room hears when it has arrived.</summary>
    const double PhotoPatience = 3;

    /// <summary>Counts what the screen was set up and asked for, so that an answer that comes too late does nothing.</summary>
    int visit;

    bool isBusy;

    /// <summary>Null when that was not possible or is no longer wanted.</summary>
    /// <param name="code">Of the room, which may be on a friend's computer; empty where that is known.</param>
    /// <param name="server">The one that an invitation names; may be empty.</param>
    public async Task<Wolf.Response?> Enter(string key, Func<Task<Wolf.Response>> enter, bool needsTest = true, string code = "", string server = "")
    {
        if (isBusy || !profile.AskForName())
            return null;
        // Who has followed an invitation is there for its room.
        if (needsTest && !MenuController.IsInRoom)
            Servers.EndVisit();
        if (code.Length == 0 && Servers.IsGuest && user.remote_menu.IsReturning)
        {
            // A friend's computer may be gone for good, and the own one must have no voice room of the same code.
            var asked = ++visit;
            await Agreed("Main_voice_lost");
            if (asked != visit)
                return null;
            if (user.remote_menu.IsReturning)
                user.menu.GoToServer("");
        }
        var searches = code.Length > 0 && Servers.AreFoundAtHome;
        if (needsTest && !searches && IsCutOff())
            return null;
        var here = ++visit;
        Show(key);
        try
        {
            await user.envars.FindServer();
            // Only the server that has the room hears of the player.
            if (here == visit && searches)
            {
                if (await user.home.Find(code, server) is { } place)
                    await GoTo(place, code, here, key);
                else if (here == visit && needsTest && IsCutOff())
                    return null;
            }
            if (here != visit)
                return null;
            await Task.WhenAny(PostProfile(), Clocks.Delay(PhotoPatience));
            if (here != visit)
                return null;
            var response = await enter();
            return here == visit && response.code != Wolf.ResponseCode.DISCONNECTED ? response : null;
        }
        finally
        {
            if (here == visit)
                Show("");
        }
    }

    /// <summary>Says so when the player's server is out of reach.</summary>
    static bool IsCutOff()
    {
        if (ConnectionTester.Instance is not { b_testedConnection: true, b_hasConnection: false } tester)
            return false;
        tester.TestConnection().Forget(); // whoever gets online now may come in at once
        Explain("Main_server_gone", user.loc(Servers.HasRooms ? "error_server" : "wolf_no_internet"));
        return true;
    }

    /// <summary>Asks the player; without a yes it never ends.</summary>
    static Task Agreed(string question)
    {
        var agreed = new TaskCompletionSource();
        user.dialog.Ask(question, agreed.SetResult);
        return agreed.Task;
    }

    /// <summary>Plays where the room is from now on. Who would leave another one for that is asked first.</summary>
    async Task GoTo(RoomPlace place, string code, int here, string key)
    {
        var isElsewhere = place.Server != user.envars.ServerIPForJoining(code);
        if (here == visit && isElsewhere && MenuController.IsInRoom)
        {
            Show("");
            await Agreed("Main_room_elsewhere");
        }
        if (here != visit)
            return;
        Servers.Know(place);
        if (!isElsewhere)
            return;
        user.menu.GoToServer(place.Server);
        Show(key);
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
        if (!MenuController.IsInRoom)
            Servers.EndVisit();
        // The other kind of room keeps the place of who is in it.
        SharedRoom other = room() == user.room ? user.remote : user.room;
        if (response.code == Wolf.ResponseCode.ALREADY_HERE && code.Equals(other.ID, StringComparison.OrdinalIgnoreCase))
            response = new() { failed = true, code = Wolf.ResponseCode.ROOM_TYPE_MISMATCH, game = other.settings.game };
        // A server that opens no room says so in the same way.
        if (code.Length == 0 && response.code == Wolf.ResponseCode.ROOM_NOT_FOUND)
            response = Wolf.Response.Failed(Wolf.ResponseCode.SERVER_ERROR);
        var isUnknown = response.code == Wolf.ResponseCode.ROOM_NOT_FOUND;
        Explain(isUnknown ? "Main_server_no_room" : "", isUnknown && Servers.AreFoundAtHome ? user.loc("Main_room_not_here") : Wolf.Helper.ErrorString(response));
    }

    /// <summary>Says what is wrong. Who still plays on the server of friends may have forgotten that, and is offered the own one.</summary>
    /// <param name="visiting">Key of the offer; empty for none.</param>
    static void Explain(string visiting, string text)
    {
        if (visiting.Length > 0 && Servers.IsVisiting && !MenuController.IsInRoom)
            user.dialog.Ask(visiting, () => user.menu.GoToServer(""));
        else
            user.dialog.Show(text, null);
    }

    async Task PostProfile()
    {
        try
        {
            if (await ProfileController.Instance.UpdateSelfProfile(profile.b_changedTex))
                profile.b_changedTex = false;
        }
        catch (Exception e)
        {
            Log.Error($"The profile could not be published: {e}");
        }
    }

    void Show(string key)
    {
        isBusy = key.Length > 0;
        showBusy(key);
    }
}
