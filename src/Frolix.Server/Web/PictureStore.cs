using System.Security.Cryptography;
using System.Text;

namespace Frolix.Server.Web;

/// <summary>Players' pictures, a WebP file each in one folder. The oldest make room for new ones.</summary>
/// <param name="most">So many are kept.</param>
sealed class PictureStore(string folder, int most)
{
    const int MaxBytes = 256 << 10;

    /// <summary>Endings: a picture, and beside it what its owner must prove.</summary>
    const string Picture = ".webp", Owner = ".owner";

    /// <summary>Null when there is none.</summary>
    public async Task<byte[]?> LoadAsync(string uid)
    {
        try
        {
            return await File.ReadAllBytesAsync(PathOf(uid)).ConfigureAwait(false);
        }
        catch (IOException)
        {
            return null;
        }
    }

    /// <summary>
    /// False when the bytes are no picture that a player would send,
    /// or the picture there is belongs to somebody with another secret.
    /// </summary>
    /// <param name="secret">Empty from an app that has none.</param>
    public async Task<bool> SaveAsync(string uid, string secret, Stream picture)
    {
        var path = PathOf(uid);
        var owner = path + Owner;
        var mark = Digest(secret);
        if (File.Exists(owner) && await File.ReadAllTextAsync(owner).ConfigureAwait(false) != mark)
            return false;

        var bytes = new byte[MaxBytes + 1];
        var length = await picture.ReadAtLeastAsync(bytes, bytes.Length, throwOnEndOfStream: false).ConfigureAwait(false);
        if (length > MaxBytes || !IsWebP(bytes.AsSpan(0, length)))
            return false;

        Directory.CreateDirectory(folder);
        var beside = Path.Combine(folder, Guid.NewGuid().ToString("n") + ".part");
        try
        {
            if (secret.Length > 0 && !File.Exists(owner))
            {
                await File.WriteAllTextAsync(beside, mark).ConfigureAwait(false);
                File.Move(beside, owner);
            }
            await File.WriteAllBytesAsync(beside, bytes.AsMemory(0, length)).ConfigureAwait(false);
            File.Move(beside, path, overwrite: true);
        }
        catch (IOException) // a full disk
        {
            File.Delete(beside);
            return false;
        }

        var pictures = new DirectoryInfo(folder).GetFiles("*" + Picture);
        foreach (var old in pictures.OrderByDescending(file => file.LastWriteTimeUtc).Skip(most))
        {
            old.Delete();
            File.Delete(old.FullName + Owner);
        }
        return true;
    }

    static bool IsWebP(ReadOnlySpan<byte> bytes) =>
        bytes.Length > 12 && bytes.StartsWith("RIFF"u8) && bytes[8..].StartsWith("WEBP"u8);

    /// <summary>User ids come from outside and may hold anything, so the file is named by their hash.</summary>
    string PathOf(string uid) => Path.Combine(folder, Digest(uid) + Picture);

    static string Digest(string text) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(text)));
}
