using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Online;

/// <summary>
/// The base of the screens of an online room. It listens to the room while its view is on the stack, moves on when the room does, and
/// comes back into the room after a lost connection or after the machine has slept. It keeps no copy of the room.
/// </summary>
public abstract class RoomScreen : GenericMenuViewComponent
{
    /// <summary>Seconds for which a player may look at a result while the others wait in the lobby.</summary>
    const double MostLingering = 30;

    double lingered;

    /// <summary>What <see cref="HasAll"/> said when the line was lost.</summary>
    bool hadAll;

    protected static WolfRoom room => user.room;

    /// <summary>The view is on the stack, perhaps under others. Otherwise the room is not this screen's business.</summary>
    protected bool IsOpen => menuViewController?.ContainsView(menuViewComponentType) == true;

    /// <summary>Everything that is shown here is here, and needs the room no longer: nobody is led away when there is no way back into it.</summary>
    protected virtual bool HasAll => false;

    /// <summary>The room is gone and the screen has stayed. Its ways out are <see cref="MenuController.LeaveResult"/>.</summary>
    protected bool IsKept => hadAll && room.HasLeft();

    /// <summary>Key of what a player reads who becomes the host; empty for nothing.</summary>
    protected virtual string NewHostKey => "Room_new_host";

    /// <summary>The room's call for actions: what answers an earlier one is void. A line that has broken ends no question.</summary>
    protected internal override object? QuestionMoment => room.connected && !room.HasLeft() ? (room.ID, room.roomStatus.status, room.roomStatus.call) : null;

    /// <summary>Shows the room as it is now.</summary>
    protected abstract void Redraw();

    /// <summary>Whether a room in this status belongs on this screen.</summary>
    protected abstract bool Suits(Wolf.StatusID status);

    /// <summary>The room's status is another one, or may have changed while this device was away.</summary>
    protected virtual void StatusChanged()
    {
        if (Suits(room.roomStatus.status))
            Redraw();
        else
            user.menu.Refresh();
    }

    void HearStatus()
    {
        StatusChanged();
        // The host may have given this player up in the very moment of coming back.
        room.TakePart(true);
    }

    /// <summary>For every frame: who looks at a result without which the others can't begin the next game is told so, and follows them in the end.</summary>
    protected void LingerOnResult(bool isResult, Action toLobby)
    {
        if (!isResult || room.HasLeft() || room.roomStatus.status != Wolf.StatusID.waiting && !room.d_players.Values.Any(player => player.ready && player.uid != room.self_uid))
        {
            lingered = 0;
            return;
        }
        if (lingered == 0)
            SpeechNote.Say("Room_result_others").IsOver = () => !IsOpen;
        lingered += Clocks.UnscaledDelta;
        if (lingered < MostLingering)
            return;
        lingered = 0;
        toLobby();
    }

    /// <summary>Tells the player something about the room that has nothing to do with the game.</summary>
    static void Note(string key, params object?[] arguments) => SpeechNote.Say(key, arguments).IsOver = room.HasLeft;

    /// <summary>Everybody else who is there is ready for the next game. Until then people may look at their drawings for as long as they like.</summary>
    protected static bool AreOthersReady => room.d_players.Values.Where(player => player.uid != room.self_uid && !player.disconnected).ToArray() is { Length: > 0 } others && others.All(player => player.ready);

    /// <summary>Leaves the room for good.</summary>
    protected virtual void Quit() => user.menu.Wolf_Quit(Enum.Parse<UIView>(menuViewComponentType));

    /// <summary>The machine goes to sleep, or has woken up.</summary>
    protected virtual void Sleep(bool asleep) => user.menu.Wolf_Suspend(asleep, GiveUp, Refresh);

    /// <summary>The screen listens from now on; the room may have changed since it was prepared.</summary>
    protected override void OnStart()
    {
        base.OnStart();
        if (IsOpen && !room.HasLeft())
            HearStatus();
    }

    protected override void addListeners()
    {
        base.addListeners();
        room.OnPlayerChanged += WhenOpen(Redraw);
        room.OnRoomSettingsChanged += WhenOpen(Redraw);
        room.OnChangedToHost += WhenOpen(Redraw);
        room.OnNamedHost += WhenOpen(() =>
        {
            if (NewHostKey.Length > 0)
                Note(NewHostKey);
        });
        room.OnChangedToClient += WhenOpen(Redraw);
        room.OnRoomStatusChanged += WhenOpen(HearStatus);
        room.OnPlayerEvent += knock => WhenOpen(() => SayWhoWaits(knock))();
        room.OnDisconnected += WhenOpen(OnDisconnected);
        room.OnSyncTimeout += WhenOpen(OnDisconnected);
        Platform.Current.Suspended += OnSuspended;
    }

    protected override void removeListeners()
    {
        base.removeListeners();
        Platform.Current.Suspended -= OnSuspended;
    }

    /// <summary>Somebody wants to join a game that is under way.</summary>
    void SayWhoWaits(Wolf.PlayerEvent knock)
    {
        if (room.isHost && !IsInLobby() && !room.d_players.ContainsKey(knock.uid))
            SpeechNote.Say("Room_knock", Wolf.Line(knock.msg, Wolf.MostOfName)).IsOver = () => room.HasLeft() || IsInLobby();

        static bool IsInLobby() => room.roomStatus.status == Wolf.StatusID.waiting;
    }

    /// <summary>For the room's events: runs only while the view is on the stack.</summary>
    protected Action WhenOpen(Action action) => () =>
    {
        if (IsOpen)
            action();
    };

    /// <summary>Leaves the room, whose line is dead, and joins it again.</summary>
    protected virtual void OnDisconnected()
    {
        room.LogError("dc4");
        NoteWhatIsHere();
        user.menu.Wolf_Rejoin(GiveUp, Refresh);
    }

    /// <summary>Before the room's records are gone; what was noted of a room that is being joined again stays true.</summary>
    void NoteWhatIsHere()
    {
        if (!room.HasLeft())
            hadAll = HasAll;
    }

    /// <summary>There is no way back into the room at the moment.</summary>
    void GiveUp()
    {
        if (hadAll)
            user.menu.RemoveAllViews(UIView.Wolf_Join_Dlink);
        else
            user.menu.Wolf_Disconnected(Refresh);
    }

    void OnSuspended(bool asleep)
    {
        if (!IsOpen)
            return;
        NoteWhatIsHere();
        Sleep(asleep);
    }

    /// <summary>Whether coming back brought all records that the screen shows.</summary>
    protected virtual bool IsComplete(Wolf.Response res) => res.settings && res.status && res.players;

    /// <summary>The room was joined again.</summary>
    protected void Refresh(Wolf.Response res)
    {
        if (!IsOpen)
        {
            // The line broke in the moment in which the player left.
            MenuController.QuitRoom();
            return;
        }
        if (!IsComplete(res))
            room.LogError("dc6");
        else if (ClaimPlace())
        {
            StatusChanged();
            return;
        }
        GiveUp();
    }

    /// <inheritdoc cref="WolfRoom.ClaimPlace"/>
    protected static bool ClaimPlace()
    {
        var isKnown = room.ClaimPlace();
        if (!isKnown)
            room.LogError("dc5");
        return isKnown;
    }
}
