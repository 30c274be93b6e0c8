using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using SkiaSharp;

namespace Frolix.Play.Tests;

public sealed class PhotoPlayTests() : OnlinePlay(2)
{
    [Fact]
    public void Friends_always_see_a_players_current_photo()
    {
        players.KeepRooms();
        var code = HostRoom(0);
        SetPhoto(1, SKColors.Red);
        Join(1, code);
        players.WaitUntil(() => ShowsPhoto(0, SKColors.Red) && ShowsPhoto(1, SKColors.Red));

        // The player leaves the room and takes a new photo while the server is down.
        LeaveLobby(1);
        players.Network.KillServer();
        SetPhoto(1, SKColors.Blue);
        players.Do(1, () => ProfileController.Instance.UpdateSelfProfile().Forget());
        players.Run(3);
        players.KeepRooms();
        players.WaitUntil(() => Ask(0, room => room.connected && !room.HasLeft()), 20);
        Tap(1, "ChooseGame_mm");
        Join(1, code);
        players.WaitUntil(() => ShowsPhoto(0, SKColors.Blue) && ShowsPhoto(1, SKColors.Blue));

        // A player can also change the photo inside a room.
        SetPhoto(1, SKColors.Lime);
        players.Do(1, () => ProfileController.Instance.UpdateSelfProfile().Forget());
        players.WaitUntil(() => ShowsPhoto(0, SKColors.Lime) && ShowsPhoto(1, SKColors.Lime));

        // If the new photo can't be read, the new name is still sent.
        SetPhoto(1, SKColors.Red);
        players.Do(1, () =>
        {
            Platform.Current.Files.Delete("profile_pic.jpg");
            user.data.profileName = "Bo";
            ProfileController.Instance.UpdateSelfProfile().Forget();
        });
        players.WaitUntil(() => Ask(0, room => room.d_players.Values.Any(player => player.name == "Bo")));

        // A player can also take a photo before returning to a running game.
        Tap(0, Ready);
        Tap(1, Ready);
        Tap(0, Next);
        Tap(0, "RoomSetting_btn_start");
        players.WaitUntil(() => Sees(1, "Guess"));
        players.Stop(1);
        players.Start(1);
        players.WaitUntil(() => Sees(1, "Join"), 20);
        SetPhoto(1, SKColors.Yellow);
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => ShowsPhoto(0, SKColors.Yellow));
    }

    void SetPhoto(int player, SKColor colour) => players.Do(player, () =>
    {
        using var surface = SKSurface.Create(new SKImageInfo(600, 600));
        surface.Canvas.Clear(colour);
        using var photo = surface.Snapshot();
        user.data.SaveProfilePic(photo);
        user.data.profilePicType = 1;
    });

    bool ShowsPhoto(int player, SKColor colour) =>
        players[player].Scene.Root.ActiveTree().OfType<Avatar>()
            .Any(avatar => avatar.Photo is { } photo && IsSimilar(photo, colour));

    static bool IsSimilar(SKImage photo, SKColor colour)
    {
        using var bitmap = SKBitmap.FromImage(photo);
        var seen = bitmap.GetPixel(photo.Width / 2, photo.Height / 2);
        return Math.Abs(seen.Red - colour.Red) + Math.Abs(seen.Green - colour.Green) + Math.Abs(seen.Blue - colour.Blue) < 60;
    }
}
