/*
 * Brings the Mastermind entry, lobby and setting screens into given states. The entry samples
 * drive the menu itself, while the others open a SampleRoom, change its players or status and then
 * refresh the menu to show the result. Taps on buttons wait for AfterTweening, because the button
 * has to be on the screen first. OtherLobby swaps the lobby's component to show options of other
 * games.
 */
using Frolix.Engine;
using Frolix.Games.Mastermind;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Devtools.Samples;

/// <summary>Mastermind, including the screens that all online games share.</summary>
static class MastermindSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("MM_Main/start", () => user.menu.ChooseGame(Wolf.GameID.mastermind)),
        new("MM_Main/code", () =>
        {
            // Stored before the game is chosen, so that the entry screen can find the last room
            // when it opens.
            Preferences.SetString("last_mm_room", "40309");
            user.data.profileName = "阿樂";
            user.menu.ChooseGame(Wolf.GameID.mastermind);
            user.menu.AfterTweening(() => ButtonTapper.Tap("Main_btn_join"));
        }),
        new("MM_Main/name", () =>
        {
            Preferences.SetString("last_mm_room", "40309");
            user.menu.ChooseGame(Wolf.GameID.mastermind);
            user.menu.AfterTweening(() =>
            {
                // The order matters: the first tap opens the dialog that holds the second button.
                ButtonTapper.Tap("Main_btn_join");
                ButtonTapper.Tap("Main_btn_dialog_join");
            });
        }),
        new("MM_Main/invited", () =>
        {
            ((IEntryScreen)user.menu.getComp(UIView.MM_Main)!).InitDlink("40309", Wolf.GameID.mastermind);
            // The link's room and game are handed to the screen before it is shown.
            user.menu.AddViewOnTop(UIView.MM_Main, true, false);
        }),
        new("MM_Lobby/alone", () => Lobby(0)),
        new("MM_Lobby/2-players", () => Lobby(1, 0)),
        new("MM_Lobby/8-players", () => Lobby(7, 0, 1, 2, 4, 6)),
        new("MM_Lobby/everyone-ready", () => Lobby(4, 0, 1, 2, 3)),
        new("MM_Lobby/18-players", () => Lobby(17, 0, 1, 2, 3, 5, 7, 9, 11, 12, 16)),
        new("MM_Lobby/40-players", () => Lobby(39, 0, 1, 5, 9)),
        new("MM_Lobby/guest-offline", () => SampleRoom.Open(Wolf.GameID.mastermind, 4, room =>
        {
            // Guest numbers start at 0. The host role moves to guest 1, and guest 3 is marked as
            // left. The connections are cut only after the refresh, so the open lobby has to react
            // to them.
            user.room.TransferHost(SampleRoom.Uid(1));
            room.ChangeGuest(1, player => player.ready = true);
            user.room.SetPlayerLeft(SampleRoom.Uid(3), true);
            user.menu.Refresh();
            room.Disconnect(2);
            room.Disconnect(3);
        })),
        new("MM_Lobby/inviting", () => Lobby(2, then: () => ButtonTapper.Tap("Lobby_btn_qr"))),
        new("MM_Lobby/rules", () => Lobby(2, then: () => ButtonTapper.Tap("help"))),
        new("MM_Lobby/naming-a-host", () => OtherLobby(MM.Online with { CanChangeHost = true }, () => ButtonTapper.Tap("Lobby_btn_change_host"))),
        new("MM_Lobby/naming-a-moderator", () => OtherLobby(MM.Online with { CanChangeHost = true, HasModerator = true, Choices = [] })),
        new("MM_Setting/host", () => Setting(true)),
        new("MM_Setting/guest", () => Setting(false)),
        new("MM_Setting/host-away", () => Setting(false, isHostAway: true)),
    ];

    /// <param name="ready">The guests who are ready.</param>
    static void Lobby(int others, params int[] ready) => Lobby(others, null, ready);

    /// <summary>
    /// Refreshes after the players are changed, so the lobby shows them at once.
    /// </summary>
    static void Lobby(int others, Action? then, params int[] ready) => SampleRoom.Open(Wolf.GameID.mastermind, others, room =>
    {
        foreach (var guest in ready)
            room.ChangeGuest(guest, player => player.ready = true);
        // Marks the player's own side ready only if all guests are: Lobby(4, 0, 1, 2, 3) does,
        // Lobby(7, 0, 1, 2, 4, 6) does not. The check for more than 0 keeps a lone player from
        // counting as ready.
        if (ready.Length > 0 && ready.Length == others)
        {
            user.room.selfPlayer.ready = true;
            user.room.UploadPlayer(user.room.selfPlayer);
        }
        user.menu.Refresh();
        if (then != null)
            user.menu.AfterTweening(then);
    });

    static void Setting(bool isHost, bool isHostAway = false) => SampleRoom.Open(Wolf.GameID.mastermind, 3, guests =>
    {
        // The room starts with this player as host, so the guest view is made by passing the host
        // role to guest 0. Settings and status are uploaded before that.
        var room = user.room;
        user.data.LoadSettings_MM();
        room.UploadSettings(room.settings);
        room.roomStatus.status = Wolf.StatusID.setting;
        room.UploadRoomStatus(room.roomStatus);
        if (!isHost)
            room.TransferHost(SampleRoom.Uid(0));
        user.menu.Refresh();
        if (isHostAway)
        {
            // The wait lets the setting screen open normally, so that the suspension arrives while
            // it is showing.
            new Sequence(null).Wait(.8).Call(() =>
            {
                room.roomStatus.suspended = true;
                guests.ChangeGuest(1, player => player.ready = true);
            });
        }
    });

    /// <summary>Opens a lobby with the options of another game.</summary>
    static void OtherLobby(OnlineGame game, Action? then = null)
    {
        // Must be set before Lobby opens the screen, since the factory creates its component. Only
        // MM_Lobby is replaced, and other names still go to Views. The factory stays in place
        // afterwards.
        user.menu.viewController.ComponentFactory = name => name == "MM_Lobby" ? new AnyLobby(game) : Views.CreateScreen(name);
        Lobby(3, then);
    }

    /// <summary>
    /// Passes the given options straight to the shared lobby, which does all the work.
    /// </summary>
    sealed class AnyLobby(OnlineGame game) : OnlineLobbyComponent(game);
}
