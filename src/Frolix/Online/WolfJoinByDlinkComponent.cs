using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Online;

/// <summary>
/// The dialog before a room is joined: after an invitation, after a lost connection, or when the app starts again.
/// It asks the player first, or joins the room automatically.
/// </summary>
public sealed class WolfJoinByDlinkComponent : GenericMenuViewComponent
{
    const double CheckDelay = .5, AutoDelay = 1;

    /// <summary>Seconds until the player can cancel an automatic join.</summary>
    const double CancelButtonDelay = 5;

    /// <summary>Seconds until an automatic join fails. The server may be restarting in this time.</summary>
    const double ServerRestartTimeout = 20;

    DialogPanel dialog = null!;
    Widget go_room = null!;
    Label lbl_room = null!;
    WaitingIndicator go_loading = null!;
    CodeTiles lbl_join = null!;
    SoftButton btn_no = null!;
    PrimaryButton btn_yes = null!, btn_error = null!;
    Action? onCancel;

    /// <summary>
    /// Increases whenever the dialog is used for something new, so that results of earlier attempts are ignored.
    /// </summary>
    int currentAttempt;

    bool isJoining;

    /// <summary>Returns the question if its text can change while the dialog is open. Otherwise null.</summary>
    internal Func<string>? GetQuestion { private get; set; }

    /// <summary>Creates the screen if necessary.</summary>
    public static WolfJoinByDlinkComponent Instance => user.menu.Screen<WolfJoinByDlinkComponent>(UIView.Wolf_Join_Dlink);

    /// <summary>The code of the room in the dialog.</summary>
    internal string Room => lbl_join.Code;

    protected override bool HasDefaultMotion => false;

    protected override Widget Layout()
    {
        dialog = new DialogPanel
        {
            Extra = go_room = new Column
            {
                Gap = 12,
                Children =
                [
                    new Panel
                    {
                        Width = 600, Height = 72,
                        Children =
                        [
                            lbl_room = new Label
                            {
                                Key = "Wolf_Join_Dlink_room",
                                FontSize = Theme.Body, Colour = Theme.Ink2,
                                Anchor = Anchor.Bottom,
                            },
                            go_loading = new WaitingIndicator(3, 64) { Anchor = Anchor.Centre },
                        ],
                    },
                    lbl_join = new CodeTiles(),
                ],
            },
            Buttons =
            [
                btn_no = new SoftButton("Wolf_Join_Dlink_btn_no"),
                btn_yes = new PrimaryButton("Wolf_Join_Dlink_btn_yes"),
                btn_error = new PrimaryButton("common_btn_close") { Tapped = Back },
            ],
        };
        dialog.Tweens["close"] = [Tween.Fade(dialog, 1, 0, Motion.SceneOut)];
        return dialog;
    }

    /// <summary>Asks whether to join a room. Show the view after this call.</summary>
    /// <param name="check">Whether to check first if the room can be entered.</param>
    /// <param name="handOver">
    /// Opens the game's entry screen, which then joins the room. If null, this dialog joins the room.
    /// </param>
    /// <param name="cancel">Called when the player has refused.</param>
    /// <param name="checksFirst">Whether to join only if another player is still there, or if a game is running.</param>
    /// <param name="onJoined">
    /// Called after joining, to continue with the room's screen below this dialog;
    /// null to open the screen that the room requires.
    /// </param>
    public void Init(
        string msg, string room, Wolf.GameID game, bool check,
        Action? handOver = null, Action? cancel = null, bool checksFirst = false, Action<Wolf.Response>? onJoined = null)
    {
        var attempt = BeginAttempt();
        IgnoreTaps(CheckDelay);
        onCancel = cancel;
        btn_no.Tapped = Back;
        btn_yes.Tapped = handOver ?? (() => Join(room, game, onJoined, checksFirst).Forget());

        Show(msg, room, asks: true, busy: check);
        if (check)
            Check(room, game, attempt).Forget();
    }

    /// <summary>Joins a room without asking. Show the view after this call.</summary>
    /// <param name="fail">One of the two callbacks is always called. After a failure the dialog is still open.</param>
    public async Task InitAuto(string room, Wolf.GameID game, Action fail, Action<Wolf.Response> success)
    {
        var attempt = BeginAttempt();
        var refused = false;
        btn_no.Tapped = () =>
        {
            BeginAttempt();
            refused = true;
            fail();
        };

        Show(user.loc("Wolf_Join_Dlink_auto"), room, asks: false, busy: true);
        ShowCancelButtonLater(attempt).Forget();
        await Clocks.Delay(AutoDelay);
        var response = Wolf.Response.Failed(Wolf.ResponseCode.DISCONNECTED);
        var end = Clocks.RealTime + ServerRestartTimeout;
        while (attempt == currentAttempt)
        {
            response = await Enter(room, game);
            if (!IsTemporary(response.code) || Clocks.RealTime > end)
                break;
            await Clocks.Delay(AutoDelay);
        }

        if (refused)
            return;
        if (response.failed)
        {
            fail();
            return;
        }

        user.menu.RemoveAllViews(UIView.Wolf_Join_Dlink);
        success(response);
    }

    /// <summary>Cancels an automatic join, as if the player had pressed the button.</summary>
    internal void EndAuto() => btn_no.Tapped!();

    static bool IsTemporary(Wolf.ResponseCode error) =>
        error is Wolf.ResponseCode.TIMEOUT or Wolf.ResponseCode.SERVER_ERROR or Wolf.ResponseCode.ROOM_NOT_SET_UP;

    async Task ShowCancelButtonLater(int attempt)
    {
        await Clocks.Delay(CancelButtonDelay);
        if (attempt == currentAttempt)
            btn_no.Active = true;
    }

    /// <summary>Refuses to join the room. Also cancels a join.</summary>
    public void Back()
    {
        BeginAttempt();
        user.menu.RemoveAllViews(UIView.Wolf_Join_Dlink);
        onCancel?.Invoke();
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (GetQuestion != null)
            dialog.Message.Text = GetQuestion();
        var button = btn_no.Active ? btn_no.Btn : btn_error.Btn;
        if (isShowing && button.Object.IsActive && button.IsBackPressed)
        {
            if (user.menu.IsAskedToReturn)
                ShakeAnswers();
            else
                button.clicked();
        }
        // The player hasn't been in a room for 12 hours, so the question is out of date.
        else if (user.menu.IsAskedToReturn && !user.data.HasPlayedRecently)
            Back();
    }

    /// <summary>
    /// Many players press Escape when something seems to hang.
    /// But if they don't return to their room, they lose their seat, so only a tap answers this question.
    /// </summary>
    void ShakeAnswers()
    {
        Motion.Shake(btn_no);
        Motion.Shake(btn_yes);
    }

    async Task Check(string room, Wolf.GameID game, int attempt)
    {
        await Clocks.Delay(CheckDelay);
        if (attempt == currentAttempt && await CheckInvitation(new Invitation(game, room, "")))
            SetBusy(false);
    }

    /// <summary>
    /// Checks whether the player could enter the room now, and shows the reason if not.
    /// Also false if the dialog is used for something else in the meantime.
    /// </summary>
    internal async Task<bool> CheckInvitation(Invitation invitation)
    {
        SetBusy(true);
        var attempt = currentAttempt;
        var code = await user.serverFinder.CheckInvitation(invitation);
        if (attempt != currentAttempt)
            return false;
        if (code != Wolf.ResponseCode.OK && !TryKeepQuestionOpen(code, invitation.Room))
            ShowError(Wolf.Helper.ErrorString(code));
        return code == Wolf.ResponseCode.OK;
    }

    /// <summary>
    /// Keeps the question open after a temporary error, so that the player can try again.
    /// For example, the connection may return, or the player may close another window. False for other errors.
    /// </summary>
    bool TryKeepQuestionOpen(Wolf.ResponseCode error, string room)
    {
        if (!IsTemporary(error) && error is not (Wolf.ResponseCode.DISCONNECTED or Wolf.ResponseCode.ALREADY_HERE))
            return false;
        GetQuestion = null;
        dialog.Message.Text = Wolf.Helper.ErrorString(error, room);
        SetBusy(false);
        return true;
    }

    async Task Join(string room, Wolf.GameID game, Action<Wolf.Response>? onJoined, bool checksFirst)
    {
        SetBusy(true);
        var attempt = currentAttempt;
        var isGone = checksFirst && await user.room.Query(room, empty: false) == Wolf.ResponseCode.ROOM_NOT_FOUND;
        if (attempt != currentAttempt)
            return;
        var response = isGone ? Wolf.Response.Failed(Wolf.ResponseCode.ROOM_NOT_FOUND) : await Enter(room, game);
        if (attempt != currentAttempt)
            return;

        // The player may be returning to a running game, and can try again.
        if (TryKeepQuestionOpen(response.code, room))
            return;
        if (response.failed)
        {
            // The room stays saved. It is offered again when another player has returned to it.
            if (isGone)
                onCancel = null;
            Back();
            user.dialog.Show(Wolf.Helper.ErrorString(response), null);
            // Continues to search for the room if the player came here from a result.
            user.menu.FindAndRejoinRoom().Forget();
            return;
        }

        if (onJoined != null)
        {
            user.menu.RemoveAllViews(UIView.Wolf_Join_Dlink);
            onJoined(response);
            return;
        }

        user.menu.RemoveAllViews();
        if (OnlineGame.Find(game) is { } known)
            Preferences.SetString(known.LastRoomKey, user.room.ID);
        user.menu.Refresh();
    }

    /// <summary>Joins a room. Leaves it again if joining fails.</summary>
    async Task<Wolf.Response> Enter(string room, Wolf.GameID game)
    {
        isJoining = true;
        var attempt = currentAttempt;
        var response = await user.room.JoinGame(game, room);
        if (attempt != currentAttempt)
            return Wolf.Response.Failed(Wolf.ResponseCode.DISCONNECTED);
        isJoining = false;
        if (response.failed && response.code != Wolf.ResponseCode.DISCONNECTED)
            user.room.Leave();
        // The player isn't asked again to return to a room that no longer exists.
        if (response.code == Wolf.ResponseCode.ROOM_NOT_FOUND && room == user.data.lastJoinedRoom)
            user.data.ForgetRoom();
        return response;
    }

    /// <summary>Cancels everything that the dialog is doing, and returns the number of the next attempt.</summary>
    int BeginAttempt()
    {
        if (isJoining)
            user.room.Leave();
        isJoining = false;
        GetQuestion = null;
        return ++currentAttempt;
    }

    void Show(string msg, string room, bool asks, bool busy)
    {
        if (dialog.IsActive)
            dialog.Appear();
        dialog.Message.Text = msg;
        lbl_join.Code = room;
        go_room.Active = true;
        btn_no.Active = btn_yes.Active = asks;
        btn_error.Active = false;
        SetBusy(busy);
    }

    internal void ShowError(string text)
    {
        GetQuestion = null;
        dialog.Message.Text = text;
        go_room.Active = false;
        btn_no.Active = false;
        btn_yes.Active = false;
        btn_error.Active = true;
    }

    /// <summary>Shows whether the room is being checked or joined.</summary>
    internal void SetBusy(bool busy)
    {
        go_loading.Active = busy;
        lbl_room.Active = !busy;
        btn_yes.Enabled = !busy;
    }
}
