using System.Net;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>
/// The address of a room server.
/// A server with a key can be found again after its address has changed. Others are known by their address only.
/// </summary>
/// <param name="Server">Host and port, perhaps from the last visit.</param>
/// <param name="Key">The server's public key. Empty if the server hasn't proved that it has one.</param>
public sealed record ServerAddress(string Server, string Key = "")
{
    /// <summary>Seconds. Lost packets are sent again after one second.</summary>
    const double ResponseTimeout = 2;

    const int MaxResponseSize = 4096, MaxKeyLength = 400;

    /// <summary>Creates the address of a server without a known key.</summary>
    public static implicit operator ServerAddress(string server) => new(server);

    /// <summary>Whether the server has the room for which <see cref="Fetch"/> asked.</summary>
    public bool HasRoom { get; private init; }

    /// <summary>The address and where it is, for the log file.</summary>
    public string Description => IPEndPoint.TryParse(Server, out var endPoint)
        ? $"server {Server} ({HomeNetwork.PlaceOf(endPoint.Address)})"
        : $"server {Server}";

    /// <summary>The form in which records and preferences store the address.</summary>
    public override string ToString() => Key.Length == 0 ? Server : $"{Server} {Key}";

    /// <summary>Null if the text contains no valid address.</summary>
    public static ServerAddress? Read(string? text)
    {
        var parts = (text ?? "").Split(' ');
        var host = Invitation.HostOnly(parts[0]);
        if (host.Length == 0)
            return null;
        return new(host, parts is [_, { Length: <= MaxKeyLength } key] ? key : "");
    }

    /// <summary>
    /// Requests a server's key, without sending anything about the player. Null if the server doesn't respond.
    /// </summary>
    /// <param name="room">The code for <see cref="HasRoom"/>, or "0" if only the server matters.</param>
    /// <param name="onFailed">Called with the reason for the log file if the result is null.</param>
    public static async Task<ServerAddress?> Fetch(string server, string room, Action<string>? onFailed = null)
    {
        var challenge = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(16));
        var address = Web.WithQuery($"http://{server}/query/{Web.Escape(room)}", ("challenge", challenge));
        var response = await Web.Get(address, ResponseTimeout, MaxResponseSize);
        try
        {
            if (!response.IsOk
                || WireJson.Parse(response.Text) is not WireMap values
                || values.GetValueOrDefault("exists") is not bool exists)
            {
                onFailed?.Invoke(response.Error ?? "The program there is no room server.");
                return null;
            }
            var key = values.GetValueOrDefault("key") as string ?? "";
            var proof = values.GetValueOrDefault("proof") as string ?? "";
            return new(server, IsKeyProved(server, challenge, key, proof) ? key : "") { HasRoom = exists };
        }
        catch (JsonException)
        {
            onFailed?.Invoke("The program there is no room server.");
            return null;
        }
    }

    static bool IsKeyProved(string server, string challenge, string key, string proof)
    {
        if (key.Length == 0 || !IPEndPoint.TryParse(server, out var endPoint))
            return false;
        try
        {
            using var publicKey = ECDsa.Create();
            publicKey.ImportSubjectPublicKeyInfo(Convert.FromHexString(key), out _);
            return publicKey.VerifyData(
                Encoding.UTF8.GetBytes($"{challenge} {endPoint}"),
                Convert.FromHexString(proof),
                HashAlgorithmName.SHA256);
        }
        catch (Exception e) when (e is FormatException or CryptographicException or PlatformNotSupportedException)
        {
            return false;
        }
    }
}
