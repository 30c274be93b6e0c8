using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using SkiaSharp;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>Saves and shares chains as pictures.</summary>
partial class DrawPhoneResultComponent
{
    /// <summary>Whether a picture of one chain, or pictures of all chains, are being made.</summary>
    bool sharing, sharing_all;

    static void RunWithPermission(Func<Task> share) =>
        PermissionChecker.Grant(() => share().Forget(), static () => Toast.Show("Draw_Result_pic_failed"));

    /// <summary>Copies a picture of the current chain to the clipboard, and saves it among the player's pictures.</summary>
    async Task Share()
    {
        if (sharing || current is not { } chain || album is not { } sharedAlbum)
            return;
        sharing = true;
        try
        {
            using var picture = await MakePicture(sharedAlbum, chain);
            if (picture != null)
                Platform.Current.Clipboard.SetImage(picture);
            var isSaved = picture != null && await Save(picture, $"{Albums.Timestamp}_{chain.Number}.jpg");
            Toast.Show(isSaved ? "Draw_Result_pic_copied" : "Draw_Result_pic_failed");
        }
        finally
        {
            sharing = false;
        }
    }

    /// <summary>
    /// Saves pictures of all chains and opens their folder.
    /// If the player has left the album meanwhile, a message names the folder instead.
    /// </summary>
    async Task ShareAll()
    {
        if (sharing_all || album is not { } sharedAlbum)
            return;
        sharing_all = true;
        try
        {
            var timestamp = Albums.Timestamp;
            foreach (var chain in sharedAlbum.Chains)
            {
                btn_sharea.Text = $"{chain.Number}/{sharedAlbum.Chains.Count}";
                using var picture = await MakePicture(sharedAlbum, chain);
                if (picture == null || !await Save(picture, $"{timestamp}{chain.Number}.jpg"))
                {
                    Toast.Show("Draw_Result_pic_failed");
                    return;
                }
            }

            if (sharedAlbum.IsClosed)
                Toast.Show("Draw_Result_pic_saved", Albums.ShortPathOf(Platform.Current.Albums.Pictures));
            else
                Platform.Current.OpenAddress(new Uri(Platform.Current.Albums.Pictures).AbsoluteUri);
        }
        finally
        {
            sharing_all = false;
            btn_sharea.Key = "Draw_Phone_Result_btn_share_all";
        }
    }

    /// <summary>Null if the chain's drawings can no longer be fetched.</summary>
    static async Task<SKImage?> MakePicture(PhoneAlbum album, PhoneChain chain)
    {
        await album.Fetch(chain);
        return chain.Drawings == null ? null : await DrawPhoneReplayController.Screenshot(chain);
    }

    static async Task<bool> Save(SKImage picture, string name)
    {
        var albums = Platform.Current.Albums;
        return await Platform.Current.RunInBackground(
            () => albums.AddPicture(name, DrawPhoneReplayController.Encode(picture)) != null);
    }
}
