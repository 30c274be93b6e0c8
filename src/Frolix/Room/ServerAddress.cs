using System.Net;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>Where a room lives: on a server that is known by its key, wherever the router puts it, or else by its name.</summary>
/// <param name="Server">Its host and port, or those at which it was last.</param>
/// <param name="Key">Empty when it has proved none.</param>
public sealed record ServerAddress(string Server, string Key = "")
{
    /// <summary>Seconds that a server has to answer. What was lost on the way is sent again after one.</summary>
    const double ResponseTimeout = 2;

    const int MaxResponseSize = 4096, MaxKeyLength = 400;

    /// <summary>A server that is known by its name alone.</summary>
    public static implicit operator ServerAddress(string server) => new(server);

    /// <summary>The room that it was asked for is there.</summary>
    public bool HasRoom { get; private init; }

    /// <summary>As records and preferences keep it.</summary>
    public override string ToString() => Key.Length == 0 ? Server : $"{Server} {Key}";

    /// <summary>Null when the text names no server.</summary>
    public static ServerAddress? Read(string? text)
    {
        var parts = (text ?? "").Split(' ');
        var host = Invitation.HostOnly(parts[0]);
        if (host.Length == 0)
            return null;
        return new(host, parts is [_, { Length: <= MaxKeyLength } key] ? key : "");
    }

    /// <summary>A server that has answered, before it has heard anything of the player. Null when nobody does.</summary>
    /// <param name="room">A code; "0" where only the server matters.</param>
    public static async Task<ServerAddress?> Fetch(string server, string room)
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
                return null;
            }
            var key = values.GetValueOrDefault("key") as string ?? "";
            var proof = values.GetValueOrDefault("proof") as string ?? "";
            return new(server, IsKeyProved(server, challenge, key, proof) ? key : "") { HasRoom = exists };
        }
        catch (JsonException)
        {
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
            return publicKey.VerifyData(Encoding.UTF8.GetBytes($"{challenge} {endPoint}"), Convert.FromHexString(proof), HashAlgorithmName.SHA256);
        }
        catch (Exception e) when (e is FormatException or CryptographicException or PlatformNotSupportedException)
        {
            return false;
        }
    }
}
