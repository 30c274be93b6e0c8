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
    /// <param name="endpoint">The address at which that one reached this server. So nobody passes the proof on as their own.</param>
    /// <returns>The public key, and its signature.</returns>
    public (string Key, string Proof) Prove(string challenge, IPEndPoint endpoint)
    {
        lock (gate)
        {
            key ??= Read() ?? Create();
            var proof = key.SignData(Encoding.UTF8.GetBytes($"{challenge} {endpoint}"), HashAlgorithmName.SHA256);
            return (Convert.ToHexStringLower(key.ExportSubjectPublicKeyInfo()), Convert.ToHexStringLower(proof));
        }
    }

    string KeyPath => Path.Combine(folder, "key");

    ECDsa? Read()
    {
        var savedKey = ECDsa.Create();
        try
        {
            savedKey.ImportPkcs8PrivateKey(File.ReadAllBytes(KeyPath), out _);
            return savedKey;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or CryptographicException)
        {
            savedKey.Dispose();
            return null;
        }
    }

    /// <summary>Where nothing can be written it lasts as long as the server, and so do the rooms.</summary>
    ECDsa Create()
    {
        var newKey = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        var temporaryPath = $"{KeyPath}.{Guid.NewGuid():n}";
        try
        {
            Directory.CreateDirectory(folder);
            var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
            if (!OperatingSystem.IsWindows())
                options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
            using (var file = new FileStream(temporaryPath, options))
                file.Write(newKey.ExportPkcs8PrivateKey());
            File.Move(temporaryPath, KeyPath, overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
        }
        return newKey;
    }
}
