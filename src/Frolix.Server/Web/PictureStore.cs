using System.Security.Cryptography;
using System.Text;

namespace Frolix.Server.Web;

/// <summary>Stores players' pictures, each in a WebP file. If there are too many, the oldest are deleted.</summary>
sealed class PictureStore(string folder, int maxPictures)
{
    const int MaxBytes = 256 << 10;

    /// <summary>A picture can have a second file, with the hash of its owner's secret.</summary>
    const string PictureExtension = ".webp", OwnerExtension = ".owner";

    /// <summary>Null if the player has no picture.</summary>
    public async Task<byte[]?> LoadAsync(string uid)
    {
        try
        {
            return await File.ReadAllBytesAsync(PathOf(uid)).ConfigureAwait(false);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }

    /// <summary>
    /// Stores a picture.
    /// False if it isn't a small WebP file, if the player's picture belongs to an owner with another secret,
    /// or if the folder can't be written.
    /// </summary>
    /// <param name="secret">Empty if the app has none.</param>
    public async Task<bool> SaveAsync(string uid, string secret, Stream picture)
    {
        var path = PathOf(uid);
        var ownerPath = path + OwnerExtension;
        var secretHash = Hash(secret);
        if (File.Exists(ownerPath) && await File.ReadAllTextAsync(ownerPath).ConfigureAwait(false) != secretHash)
            return false;

        var bytes = new byte[MaxBytes + 1];
        var length = await picture.ReadAtLeastAsync(bytes, bytes.Length, throwOnEndOfStream: false).ConfigureAwait(false);
        if (length > MaxBytes || !IsWebP(bytes.AsSpan(0, length)))
            return false;

        var temporaryPath = Path.Combine(folder, Guid.NewGuid().ToString("n") + ".part");
        try
        {
            Directory.CreateDirectory(folder);
            if (secret.Length > 0 && !File.Exists(ownerPath))
            {
                await File.WriteAllTextAsync(temporaryPath, secretHash).ConfigureAwait(false);
                File.Move(temporaryPath, ownerPath);
            }
            await File.WriteAllBytesAsync(temporaryPath, bytes.AsMemory(0, length)).ConfigureAwait(false);
            File.Move(temporaryPath, path, overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            if (File.Exists(temporaryPath))
                File.Delete(temporaryPath);
            return false;
        }

        var pictures = new DirectoryInfo(folder).GetFiles("*" + PictureExtension);
        foreach (var old in pictures.OrderByDescending(file => file.LastWriteTimeUtc).Skip(maxPictures))
        {
            old.Delete();
            File.Delete(old.FullName + OwnerExtension);
        }
        return true;
    }

    static bool IsWebP(ReadOnlySpan<byte> bytes) =>
        bytes.Length > 12 && bytes.StartsWith("RIFF"u8) && bytes[8..].StartsWith("WEBP"u8);

    /// <summary>A user id can contain any characters, so its hash is the file's name.</summary>
    string PathOf(string uid) => Path.Combine(folder, Hash(uid) + PictureExtension);

    static string Hash(string text) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(text)));
}
