using System.Net;
using System.Security.Cryptography;
using System.Text;

namespace Frolix.Server.Web;

/// <summary>
/// What a server proves itself by: routers give its machine another address from one evening to the next,
/// and the old one to somebody else.
/// </summary>
sealed class ServerKey(string folder)
{
    readonly Lock gate = new();
    ECDsa? key;

    /// <param name="challenge">What the one who asks has made up.</param>
    /// <param name="at">The address at which that one reached this server. So nobody passes the proof on as their own.</param>
    /// <returns>The public key, and its signature.</returns>
    public (string Key, string Proof) Prove(string challenge, IPEndPoint at)
    {
        lock (gate)
        {
            key ??= Read() ?? Make();
            var proof = key.SignData(Encoding.UTF8.GetBytes($"{challenge} {at}"), HashAlgorithmName.SHA256);
            return (Convert.ToHexStringLower(key.ExportSubjectPublicKeyInfo()), Convert.ToHexStringLower(proof));
        }
    }

    string Place => Path.Combine(folder, "key");

    ECDsa? Read()
    {
        var kept = ECDsa.Create();
        try
        {
            kept.ImportPkcs8PrivateKey(File.ReadAllBytes(Place), out _);
            return kept;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or CryptographicException)
        {
            kept.Dispose();
            return null;
        }
    }

    /// <summary>Where nothing can be written it lasts as long as the server, and so do the rooms.</summary>
    ECDsa Make()
    {
        var made = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        var beside = $"{Place}.{Guid.NewGuid():n}";
        try
        {
            Directory.CreateDirectory(folder);
            var own = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
            if (!OperatingSystem.IsWindows())
                own.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
            using (var file = new FileStream(beside, own))
                file.Write(made.ExportPkcs8PrivateKey());
            File.Move(beside, Place, overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
        }
        return made;
    }
}
