using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Voice;

/// <summary>
/// The buttons in the headers that lead to the voice room, and tell whether one is in it. They belong to the left of
/// whatever else stands there, because one that isn't needed leaves its place free.
/// </summary>
public static class VoiceButtons
{
    /// <summary>For menus: always there.</summary>
    public static IconButton ForMenus(float size = 72) => Make(size, static () => true);

    /// <summary>For the screens of a game: there when its players have a voice room.</summary>
    public static IconButton ForGames() =>
        Make(72, static () => !user.room.HasLeft() && user.room.settings.remote.Length > 0 || !RemoteMenu.HasNoVoiceRoom);

    /// <summary>For lobbies: opens the voice room of those who play together, and joins it.</summary>
    public static Button ForLobbies() =>
        new GhostButton("Lobby_voice_open", "mic") { Height = 72, Components = [new LobbyButtonUpdater()] };

    static IconButton Make(float size, Func<bool> isNeeded) =>
        new("mic", size: size) { Type = nameof(UIBtn.Remote), Components = [new HeaderButtonUpdater(isNeeded)] };

    /// <summary>Crossed out while the others don't hear one.</summary>
    static string MicIcon => user.remote.remoteManager.b_mute ? "mic-off" : "mic";

    /// <summary>Green while one is in a voice room, and in that of the game if it has one; red while its line is lost.</summary>
    sealed class HeaderButtonUpdater(Func<bool> isNeeded) : Component
    {
        protected override void OnStep()
        {
            var button = (IconButton)Object;
            button.Visible = isNeeded();
            button.Kind = user.remote_menu.IsReturning ? ButtonKind.Danger
                : user.remote.HasLeft() || RemoteMenu.GameHasOtherVoiceRoom ? ButtonKind.Ghost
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

        protected override void OnStep()
        {
            Button.Visible = !room.HasLeft();
            var isInVoiceRoom = room.IsInRemoteRoom;
            var isLost = user.remote_menu.IsGameVoiceRoomLost;
            Button.Key = isBusy ? "Lobby_voice_entering"
                : isInVoiceRoom ? "Lobby_voice_joined"
                : isLost ? "Lobby_voice_lost"
                : user.remote_menu.CanOpenGameVoiceRoom ? "Lobby_voice_open"
                : "Lobby_voice_join";

            Button.Icon = MicIcon;
            // Where the friends are talking already, nobody should miss it.
            Button.Kind = isInVoiceRoom ? ButtonKind.Good
                : isLost ? ButtonKind.Danger
                : room.settings.remote.Length > 0 ? ButtonKind.Paper
                : ButtonKind.Ghost;

            Button.Alpha = IsWaitingForHost ? .6f : 1;
            Button.Enabled = !isBusy;
        }

        /// <summary>Only the host can open a voice room.</summary>
        static bool IsWaitingForHost => !room.isHost && room.settings.remote.Length == 0;

        void Press()
        {
            if (isBusy)
                return;
            if (room.IsInRemoteRoom || user.remote_menu.IsGameVoiceRoomLost)
                user.remote_menu.Open();
            else if (IsWaitingForHost)
                RoomScreen.ShowToast("Lobby_voice_wait");
            else
                Enter().Forget();
        }

        async Task Enter()
        {
            isBusy = true;
            await user.remote_menu.EnterAndShowGameVoiceRoom();
            isBusy = false;
        }
    }
}
