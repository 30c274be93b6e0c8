using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Voice;

/// <summary>
/// The buttons in the headers that lead to the voice room and show whether the player is in it.
/// Place them left of all other buttons, because a hidden button leaves a gap.
/// </summary>
public static class VoiceButtons
{
    /// <summary>For menus. Always visible.</summary>
    public static IconButton ForMenus(float size = 72) => Make(size, static () => true);

    /// <summary>For the screens of a game. Visible if the game has a voice room or the player is in one.</summary>
    public static IconButton ForGames() =>
        Make(72, static () => !user.room.HasLeft() && user.room.settings.remote.Length > 0 || !RemoteMenu.HasNoVoiceRoom);

    /// <summary>For lobbies. Opens or enters the voice room of the game.</summary>
    public static Button ForLobbies() =>
        new GhostButton("Lobby_voice_open", "mic") { Height = 72, Components = [new LobbyButtonUpdater()] };

    static IconButton Make(float size, Func<bool> isNeeded) =>
        new("mic", size: size) { Type = nameof(UIBtn.Remote), Components = [new HeaderButtonUpdater(isNeeded)] };

    /// <summary>Crossed out while the player is muted.</summary>
    static string MicIcon => user.remote.remoteManager.b_mute ? "mic-off" : "mic";

    /// <summary>Green while the player is in a voice room, and red while the connection to it is lost.</summary>
    sealed class HeaderButtonUpdater(Func<bool> isNeeded) : Component
    {
        protected override void OnEnable() => OnStep();

        protected override void OnStep()
        {
            var button = (IconButton)Object;
            button.Visible = isNeeded();
            button.Kind = user.remote_menu.IsReturning ? ButtonKind.Danger
                : user.remote.HasLeft() ? ButtonKind.Ghost
                : ButtonKind.Good;
            button.Icon = MicIcon;
        }
    }

    sealed class LobbyButtonUpdater : Component
    {
        bool isBusy;

        static WolfRoom room => user.room;

        Button Button => (Button)Object;

        protected override void OnStart() => Button.Tapped = Press;

        protected override void OnEnable() => OnStep();

        protected override void OnStep()
        {
            Button.Visible = !room.HasLeft();
            var isInVoiceRoom = IsInVoiceRoom;
            var isLost = user.remote_menu.IsGameVoiceRoomLost;
            Button.Key = isBusy ? "Lobby_voice_entering"
                : isInVoiceRoom ? "Lobby_voice_joined"
                : isLost ? "Lobby_voice_lost"
                : user.remote_menu.CanOpenGameVoiceRoom ? "Lobby_voice_open"
                : "Lobby_voice_join";

            Button.Icon = MicIcon;
            // The button stands out if the game already has a voice room.
            Button.Kind = isInVoiceRoom ? ButtonKind.Good
                : isLost ? ButtonKind.Danger
                : room.settings.remote.Length > 0 ? ButtonKind.Paper
                : ButtonKind.Ghost;

            Button.Alpha = IsWaitingForHost && RemoteMenu.HasNoVoiceRoom ? .6f : 1;
            Button.Enabled = !isBusy;
        }

        /// <summary>Whether the game has no voice room, and only the host can open one.</summary>
        static bool IsWaitingForHost => !room.isHost && room.settings.remote.Length == 0;

        /// <summary>Whether the player is in the game's voice room, or in another one while waiting for the host.</summary>
        static bool IsInVoiceRoom => room.IsInRemoteRoom || IsWaitingForHost && !user.remote.HasLeft();

        void Press()
        {
            if (isBusy)
                return;
            if (IsInVoiceRoom || user.remote_menu.IsGameVoiceRoomLost)
                user.remote_menu.Open();
            else if (IsWaitingForHost)
                ShowWhoCanOpen(room.Host());
            else
                Enter().Forget();
        }

        static void ShowWhoCanOpen(Wolf.Player? host)
        {
            var toast = RoomScreen.ShowToast("Lobby_voice_wait", host?.name);
            if (host != null)
                toast.Player = host.Face();
        }

        async Task Enter()
        {
            isBusy = true;
            await user.remote_menu.EnterAndShowGameVoiceRoom();
            isBusy = false;
        }
    }
}
