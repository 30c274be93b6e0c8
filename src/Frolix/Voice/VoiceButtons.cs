using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Voice;

/// <summary>
/// The buttons in the headers that lead to the voice room, and tell whether one is in it. They belong to the left of whatever else stands
/// there, because one that isn't needed leaves its place free.
/// </summary>
public static class VoiceButtons
{
    /// <summary>For menus: always there.</summary>
    public static IconButton ForMenus(float size = 72) => Make(size, static () => true);

    /// <summary>For the screens of a game: there when its players have a voice room.</summary>
    public static IconButton ForGames() => Make(72, static () => user.room.settings.remote.Length > 0 || !user.remote.HasLeft());

    /// <summary>For lobbies: opens the voice room of those who play together, and joins it.</summary>
    public static Button ForLobbies() => new GhostButton("Lobby_voice_open", "mic") { Height = 72, Components = [new LobbyVoice()] };

    static IconButton Make(float size, Func<bool> isNeeded) => new("mic", size: size) { Type = nameof(UIBtn.Remote), Components = [new VoiceSign(isNeeded)] };

    /// <summary>Crossed out while the others don't hear one.</summary>
    static string Mic => user.remote.remoteManager.b_mute ? "mic-off" : "mic";

    /// <summary>Green while one is in a voice room.</summary>
    sealed class VoiceSign(Func<bool> isNeeded) : Component
    {
        protected override void OnStep()
        {
            var button = (IconButton)Object;
            var isIn = !user.remote.HasLeft() || user.remote_menu.IsReturning;
            button.Visible = isNeeded();
            button.Kind = isIn ? ButtonKind.Good : ButtonKind.Ghost;
            button.Icon = Mic;
        }
    }

    sealed class LobbyVoice : Component
    {
        bool isBusy;

        static WolfRoom room => user.room;

        static bool IsIn => room.IsInRemoteRoom || user.remote_menu.IsReturning;

        Button Button => (Button)Object;

        protected override void OnStart() => Button.Tapped = Press;

        protected override void OnStep()
        {
            Button.Visible = !room.HasLeft();
            Button.Key = IsIn ? "Lobby_voice_joined" : room.isHost && room.settings.remote.Length == 0 ? "Lobby_voice_open" : "Lobby_voice_join";
            Button.Icon = Mic;
            // Where the friends are talking already, nobody should miss it.
            Button.Kind = IsIn ? ButtonKind.Good : room.settings.remote.Length > 0 ? ButtonKind.Paper : ButtonKind.Ghost;
            Button.Alpha = IsWaiting ? .6f : 1;
            Button.Enabled = !isBusy;
        }

        /// <summary>Only the host can open a voice room.</summary>
        static bool IsWaiting => !room.isHost && room.settings.remote.Length == 0;

        void Press()
        {
            if (isBusy)
                return;
            if (IsIn)
                user.remote_menu.Open();
            else if (IsWaiting)
                SpeechNote.Say("Lobby_voice_wait");
            else
                Enter().Forget();
        }

        async Task Enter()
        {
            isBusy = true;
            var response = await (room.settings.remote.Length == 0 ? room.HostRemoteRoom() : room.JoinRemoteRoom());
            isBusy = false;
            if (response == null || IsDestroyed)
                return;
            if (response.failed)
            {
                user.remote.Leave();
                user.dialog.Show(Wolf.Helper.ErrorString(response.code), null);
                return;
            }
            user.remote_menu.Open();
        }
    }
}
