using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Voice;

/// <summary>
/// The menu of the voice room, above all screens.
/// It shows the members, or the entrance to a voice room. Closing the menu doesn't leave the room.
/// </summary>
public sealed partial class RemoteMenu : Service
{
    const string OpeningTween = "Open";

    /// <summary>Seconds before the app checks the voice room of an invitation.</summary>
    const double CheckDelay = .5;

    /// <summary>Seconds between two attempts to enter a voice room.</summary>
    const double RetryDelay = 2;

    /// <summary>Seconds after which the app gives up rejoining a lost voice room.</summary>
    const double RejoinTimeout = 90;

    /// <summary>Seconds.</summary>
    const double MaxSleep = 30 * 60;

    internal static readonly OnlineGame Online = new(Wolf.GameID.remote, "", "remote");

    Panel go_parent = null!;
    RemoteMainComponent comp_main = null!;
    RemoteLobbyComponent comp_lobby = null!;
    Widget go_loading = null!;
    DialogPanel go_error = null!;
    LinkQuestion go_redirect = null!;

    /// <summary>Count the invitations and the attempts to enter a room, so that late responses are ignored.</summary>
    int currentQuestion, currentAttempt;

    double lastStepAt = Clocks.RealTime;

    public static RemoteMenu Instance => FindService<RemoteMenu>();

    public bool IsOpen => go_parent is { Active: true };

    /// <summary>Whether an invitation to a voice room is waiting for the player's answer.</summary>
    internal bool IsAsking => IsOpen && go_redirect.Active;

    /// <summary>Whether the connection to the voice room is lost, and the app is rejoining it.</summary>
    public bool IsReturning { get; private set; }

    /// <summary>Whether this player is neither in a voice room nor rejoining one.</summary>
    internal static bool HasNoVoiceRoom => room.HasLeft() && Instance is not { IsReturning: true };

    static RemoteRoom room => user.remote;

    /// <summary>Adds the menu above the hub's screens.</summary>
    internal static void Create(MenuController hub) =>
        hub.Object.Add(new Panel { Name = "Voice", Components = [new RemoteMenu()] });

    protected override void OnStart()
    {
        room.OnEntered += HandleRoomEntered;
        room.OnDisconnected += HandleRoomDisconnected;
        Object.Add(new VoiceRoomToasts());
    }

    void HandleRoomEntered(string code)
    {
        unreachableRooms.Remove(code);
        user.data.lastJoinedRemoteRoom = code;
        // A player who is already back in the room doesn't need the invitation to it.
        if (go_redirect is { Active: true } && go_redirect.Room == code)
            CloseDialogs();
    }

    /// <summary>The menu is often not needed, so it is built when it is first opened.</summary>
    void Build()
    {
        if (go_parent != null)
            return;
        go_parent = new VoicePanel
        {
            Active = false,
            Touchable = true,
            Components = [new ScreenSizeWidget()],
            Children =
            [
                comp_main = new RemoteMainComponent(),
                comp_lobby = new RemoteLobbyComponent(),
                go_loading = new FollowingPanel { Active = false },
                go_redirect = new LinkQuestion(() => currentQuestion++),
                go_error = new DialogPanel
                {
                    Active = false,
                    Buttons =
                    [
                        new Button(ButtonKind.Primary, "common_btn_close", takesBackKey: true) { Tapped = () => go_error.Close() },
                    ],
                },
            ],
        };

        comp_main.Active = comp_lobby.Active = false;
        go_parent.Tweens[OpeningTween] = [Tween.Fade(go_parent, 0, 1, Motion.Tap), Tween.Rise(go_parent, 40, Motion.Scene)];
        ((Widget)Object).Add(go_parent);
    }

    /// <summary>Shows the members of the voice room, or the entrance to one.</summary>
    public void Open()
    {
        Build();
        CloseDialogs();
        if (!IsOpen)
        {
            go_parent.Active = true;
            if (comp_main.Active)
                comp_main.Reopen();
            Platform.Current.Prerenderer.HideUntilReady(go_parent);
            user.frame.AddAnimation("remote_open", go_parent.Tweens.Play(OpeningTween));
        }

        StayOnTop();
        Refresh();
    }

    /// <summary>Closes the menu. The call continues.</summary>
    public void Close()
    {
        if (!IsOpen)
            return;
        // The screen below shows the same profile, so changes are published now.
        if (comp_main.Active)
            comp_main.OnBeginHide();
        go_parent.Active = false;
        // The screen below has its arrow at the same place.
        Platform.Current.Input.IgnoreRepeatedTap();
    }

    /// <summary>Shows the members while the player is in a voice room, otherwise the entrance to one.</summary>
    void Refresh()
    {
        if (!IsOpen)
            return;
        var showsMembers = !room.HasLeft() || IsReturning && (user.room.HasLeft() || IsGameVoiceRoomLost);
        if (showsMembers == comp_lobby.Active && showsMembers != comp_main.Active)
            return;

        comp_main.Active = !showsMembers;
        comp_lobby.Active = showsMembers;
        if (showsMembers)
        {
            comp_main.OnBeginHide();
            comp_lobby.Init();
        }
        else
        {
            comp_main.Init();
        }
    }

    /// <summary>Leaves the voice room and stops rejoining it.</summary>
    public void Leave()
    {
        currentAttempt++;
        IsReturning = false;
        user.data.lastJoinedRemoteRoom = "";
        room.Leave();
        Refresh();
    }

    void HandleRoomDisconnected()
    {
        // If a room is just being entered, the code that enters it handles the lost connection.
        if (room.HasLeft())
            return;
        room.LogLoss();
        Rejoin(user.data.lastJoinedRemoteRoom).Forget();
    }

    /// <summary>Returns to a voice room whose connection was lost. Tries again for up to <see cref="RejoinTimeout"/>.</summary>
    public async Task Rejoin(string code)
    {
        if (IsReturning || code.Length == 0)
            return;
        var attempt = ++currentAttempt;
        IsReturning = true;
        var response = await TryToReturn(code, attempt);
        if (attempt != currentAttempt)
            return;

        IsReturning = false;
        if (response is not { failed: true })
            return;
        Leave();
        ShowError(user.loc("Remote_lost", Wolf.Helper.ErrorString(response.code, code)));
    }

    /// <summary>
    /// Tries until the player is in the room or the attempt has clearly failed.
    /// Null if the player has gone elsewhere meanwhile.
    /// </summary>
    async Task<Wolf.Response?> TryToReturn(string code, int attempt)
    {
        var end = Clocks.RealTime + RejoinTimeout;
        while (true)
        {
            var response = await room.Join(code);
            // The server has lost the room. All friends return with the same code, and the first of them opens the room again.
            if (response.code == Wolf.ResponseCode.ROOM_NOT_FOUND && attempt == currentAttempt)
                response = await room.HostOrJoin(code);
            if (attempt != currentAttempt || response.code == Wolf.ResponseCode.DISCONNECTED)
                return null;
            if (!IsTemporary(response.code) || Clocks.RealTime > end)
                return response;

            if (Clocks.RealTime > end - RejoinTimeout + AnswerTimeout)
                unreachableRooms.Add(code);
            var visit = room.Visit;
            await Clocks.Delay(RetryDelay);
            if (attempt != currentAttempt || visit != room.Visit)
                return null;
        }
    }

    static bool IsTemporary(Wolf.ResponseCode error) =>
        error is Wolf.ResponseCode.TIMEOUT or Wolf.ResponseCode.ALREADY_HERE
            or Wolf.ResponseCode.SERVER_ERROR or Wolf.ResponseCode.ROOM_NOT_SET_UP or Wolf.ResponseCode.ROOM_NOT_FOUND;

    /// <summary>
    /// Asks whether to enter the voice room of an invitation, and checks whether that is possible.
    /// If the invitation names another server, that server gets no request before the player has agreed.
    /// </summary>
    public void ShowRedirect(string text, Invitation invitation)
    {
        CloseDialogs();
        if (invitation.LeadsTo(room))
            return;
        go_redirect.Ask(text, invitation.Room, () => Redirect(invitation).Forget());
        if (!invitation.IsOnOtherServer)
            CheckRedirect(invitation, currentQuestion).Forget();
    }

    async Task CheckRedirect(Invitation invitation, int question)
    {
        go_redirect.IsBusy = true;
        await Clocks.Delay(CheckDelay);
        if (question == currentQuestion && await CheckInvitation(invitation))
            go_redirect.IsBusy = false;
    }

    /// <summary>
    /// Whether the player can enter the room of an invitation.
    /// Shows the reason if not. Also false if the response comes too late.
    /// </summary>
    async Task<bool> CheckInvitation(Invitation invitation)
    {
        go_redirect.IsBusy = true;
        var question = currentQuestion;
        var code = await user.serverFinder.CheckInvitation(invitation);
        if (question != currentQuestion || !IsOpen)
            return false;
        if (code != Wolf.ResponseCode.OK)
            ShowError(Wolf.Helper.ErrorString(code, invitation.Room));
        return code == Wolf.ResponseCode.OK;
    }

    /// <summary>The current room is only left if the room of the invitation can be entered.</summary>
    async Task Redirect(Invitation invitation)
    {
        if (!await CheckInvitation(invitation))
            return;
        CloseDialogs();
        Leave();
        comp_main.Active = true;
        comp_lobby.Active = false;
        comp_main.InitDlink(invitation.Room);
    }

    void ShowError(string text)
    {
        if (IsOpen)
        {
            CloseDialogs();
            go_error.Message.Text = text;
            go_error.Active = true;
        }
        else if (VisibleScreen is UIView.Title or UIView.ChooseGame)
        {
            user.dialog.Show(text, null);
        }
        else
        {
            // A dialog could interrupt a game.
            Toast.ShowText(text);
        }
    }

    void CloseDialogs()
    {
        currentQuestion++;
        go_error.Active = go_redirect.Active = false;
    }

    /// <summary>Whether the computer has slept for longer than <see cref="MaxSleep"/>.</summary>
    internal bool HasSleptLong => Clocks.RealTime - lastStepAt > MaxSleep;

    protected override void OnStep()
    {
        // After such a long time, the player probably doesn't want to be heard any more.
        if (HasSleptLong && !HasNoVoiceRoom)
        {
            Log.Warning($"The app leaves the voice room, because it didn't run for {(Clocks.RealTime - lastStepAt) / 60:0} minutes.");
            Leave();
        }
        lastStepAt = Clocks.RealTime;
        if (!IsOpen)
            return;
        Refresh();
        StayOnTop();
    }

    /// <summary>Moves this menu above screens that were opened later. Only dialogs may cover the menu.</summary>
    void StayOnTop()
    {
        var layer = Object.Parent!;
        var above = layer.Children.SkipWhile(o => o != Object).Skip(1).ToArray();
        if (Array.TrueForAll(above, IsDialog))
            return;
        layer.Add(Object);
        foreach (var question in above.Where(IsDialog))
            layer.Add(question);
    }

    static bool IsDialog(SceneObject screen) =>
        screen.Name is nameof(UIView.Dialog) or nameof(UIView.Wolf_Join_Dlink) or nameof(UIView.Update);
}
