using Frolix.Engine;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Devtools.Samples;

static class VoiceSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("Voice/entry", () =>
        {
            user.menu.AddViewOnTop(UIView.Title, true, false);
            user.remote_menu.Open();
        }),
        new("Voice/beside-a-game", () => SampleRoom.Open(Wolf.GameID.mastermind, 2, _ =>
        {
            user.room.settings.remote = "50871";
            user.menu.Refresh();
            user.remote_menu.Open();
        })),
        new("Voice/in-the-lobby", () => SampleRoom.Open(Wolf.GameID.mastermind, 3, async room =>
        {
            user.menu.Refresh();
            await room.OpenVoiceRoom(2);
            user.room.settings.remote = user.remote.ID;
            room.ChangeGuest(0, player => player.remote = true);
            room.ChangeGuest(1, player => player.remote = true);
        })),
        new("Voice/alone", () => Open(0)),
        new("Voice/3-friends", () => Open(3)),
        new("Voice/8-friends", () => Open(8)),
        new("Voice/no-sound", () => Open(1, (MicrophoneError.Missing, true))),
        new("Voice/invited", () => Invite("Karen")),
    ];

    static void Open(int others, (MicrophoneError?, bool)? devices = null) =>
        SampleRoom.Open(Wolf.GameID.mastermind, others, async room =>
        {
            user.menu.Refresh();
            if (devices is { } state)
                ((MemoryCallFactory)user.remote.remoteManager.CallFactory).Devices = state;
            await room.OpenVoiceRoom(others, (i, player) =>
            {
                if (i % 3 == 1)
                    (player.game, player.game_room) = (Wolf.GameID.none, "");
                else if (i % 3 == 2)
                    (player.game, player.game_room) = (Wolf.GameID.draw_phone, "61204");
            });
            user.remote_menu.Open();
        });

    static void Invite(string name) => SampleRoom.Open(Wolf.GameID.mastermind, 1, async room =>
    {
        user.menu.Refresh();
        await room.OpenVoiceRoom(1);
        var code = user.remote.ID;
        user.remote.Leave();
        user.remote_menu.Open();
        user.remote_menu.ShowRedirect(user.loc("remote_dlink_join", name), new(Wolf.GameID.remote, code, name));
    });
}
