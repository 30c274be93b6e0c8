using System.Net;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>A room server that has answered, before it has heard anything of the player.</summary>
/// <param name="Server">Its host and port.</param>
/// <param name="Key">By which it is known wherever the router puts it; empty when it has proved none.</param>
/// <param name="IsPlayers">It belongs to the app of a friend, and goes home with them.</param>
/// <param name="HasRoom">The room that it was asked for is there.</param>
public sealed record RoomPlace(string Server, string Key, bool IsPlayers, bool HasRoom)
{
    /// <summary>Seconds within which a machine in the same house answers.</summary>
    const double Limit = 1;

    const int MaxAnswer = 4096;

    /// <summary>Null when nobody answers there.</summary>
    /// <param name="room">A code; "0" where only the server matters.</param>
    public static async Task<RoomPlace?> Ask(string server, string room)
    {
        var challenge = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(16));
        var answer = await Web.Get(Web.WithQuery($"http://{server}/query/{Web.Escape(room)}", ("challenge", challenge)), Limit, MaxAnswer);
        try
        {
            if (!answer.IsOk || WireJson.Parse(answer.Text) is not WireMap says || says.GetValueOrDefault("exists") is not bool exists)
                return null;
            var key = says.GetValueOrDefault("key") as string ?? "";
            return IsProved(server, challenge, key, says.GetValueOrDefault("proof") as string ?? "")
                ? new(server, key, says.GetValueOrDefault("players") is true, exists)
                : new(server, "", false, exists);
        }
        catch (JsonException)
        {
            return null;
        }
    }

    static bool IsProved(string server, string challenge, string key, string proof)
    {
        if (key.Length == 0 || !IPEndPoint.TryParse(server, out var at))
            return false;
        try
        {
            using var known = ECDsa.Create();
            known.ImportSubjectPublicKeyInfo(Convert.FromHexString(key), out _);
            return known.VerifyData(Encoding.UTF8.GetBytes($"{challenge} {at}"), Convert.FromHexString(proof), HashAlgorithmName.SHA256);
        }
        catch (Exception e) when (e is FormatException or CryptographicException or PlatformNotSupportedException)
        {
            return false;
        }
    }
}
