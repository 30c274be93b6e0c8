using System.Net;
using System.Security.Cryptography;
using System.Text;

namespace Frolix.Server.Web;

/// <summary>
/// The key with which a server proves its identity.
/// From one evening to the next, routers may give its address to another computer.
/// </summary>
sealed class ServerKey(string folder)
{
    readonly Lock gate = new();
    ECDsa? key;

    /// <param name="challenge">A text that the client has chosen.</param>
    /// <param name="endpoint">
    /// The address at which the client reached this server.
    /// It is signed too, so that no other server can use the proof.
    /// </param>
    /// <returns>The public key, and the signature of the challenge.</returns>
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

    /// <summary>If the key can't be saved, it lasts only as long as the server, like the rooms.</summary>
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
            if (File.Exists(temporaryPath))
                File.Delete(temporaryPath);
        }
        return newKey;
    }
}
