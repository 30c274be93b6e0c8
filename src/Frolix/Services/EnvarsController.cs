using System.Text;
using System.Text.Json;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Services;

/// <summary>
/// The remote variables, which the app's web server hands out:
/// for example the room server to use, greetings and badges. The last valid set is used until the next one arrives.
/// </summary>
public sealed class EnvarsController : Service
{
    /// <summary>Seconds to wait for the variables before the user enters a room, if an earlier request has failed.</summary>
    const double VariablesTimeout = 4;

    JsonElement? jt;
    Task<bool>? firstFetch;
    string endpoint = "", endpoint_2nd = "";
    List<string> l_orvasq_hot = [], l_orvasq_new = [], l_song_hot = [], l_song_new = [];

    public static EnvarsController Instance => FindService<EnvarsController>();

    /// <summary>The room server if the remote variables don't name one.</summary>
    public static string defaultServerIP => Servers.Rooms;

    /// <summary>Called when a valid set of variables has arrived.</summary>
    public event Action<JsonElement>? OnUpdatedEnvars;

    /// <summary>Quick messages for Rummy, by region.</summary>
    public Dictionary<string, List<string>> d_rm_test_msg { get; private set; } = [];

    /// <summary>The server for new rooms. For existing rooms, use <see cref="ServerIPForJoining"/>.</summary>
    public ServerAddress ServerIP => user.serverFinder.ServerOverride ?? ConfiguredServer;

    /// <summary>The server for new rooms according to servers.txt and the remote variables.</summary>
    internal ServerAddress ConfiguredServer =>
        Contains("server_use_2nd_endpoint", "true") && endpoint_2nd.Length > 0 ? ServerIP2nd : ServerIP1st;

    public ServerAddress ServerIP1st => endpoint.Length > 0 ? endpoint : defaultServerIP;

    public ServerAddress ServerIP2nd => endpoint_2nd.Length > 0 ? endpoint_2nd : defaultServerIP;

    protected override void OnCreate()
    {
        base.OnCreate();
        Platform.Current.SleepChanged += OnSuspended;
    }

    protected override void OnDestroy()
    {
        Platform.Current.SleepChanged -= OnSuspended;
        base.OnDestroy();
    }

    /// <summary>Fetches the first set of variables. Later calls wait for the same request.</summary>
    /// <returns>False if the variables couldn't be fetched.</returns>
    public Task<bool> Init() => firstFetch ??= Fetch(WebAccess.Timeout);

    async Task<bool> Fetch(double timeout)
    {
        await Update(timeout);
        return jt != null;
    }

    /// <summary>
    /// Waits for the first set of variables, if it may name the room server. Repeats a request that has failed.
    /// </summary>
    public Task WaitForVariables()
    {
        if (!Servers.HasAppServer || ServerFinder.FriendsServer != null)
            return Task.CompletedTask;
        if (jt == null && firstFetch is { IsCompleted: true })
            firstFetch = Fetch(VariablesTimeout);
        return Init();
    }

    /// <summary>Whether the variable exists. If a value is given, the variable must have exactly this value.</summary>
    public bool Contains(string key, string? value = null)
    {
        if (jt is not { } variables || !variables.TryGetProperty(key, out var member))
            return false;
        return value == null || TextOf(member) == value;
    }

    /// <summary>The variable as text. Empty if it doesn't exist.</summary>
    public string Get(string key) => jt is { } variables && variables.TryGetProperty(key, out var member) ? TextOf(member) : "";

    static string TextOf(JsonElement value) =>
        value.ValueKind is JsonValueKind.True or JsonValueKind.False ? value.GetRawText() : value.ToString();

    public bool IsOrvasqHot(string category) => l_orvasq_hot.Contains(category);

    public bool IsOrvasqNew(string category) => l_orvasq_new.Contains(category);

    public bool IsSongHot(string category) => l_song_hot.Contains(category);

    public bool IsSongNew(string category) => l_song_new.Contains(category);

    /// <summary>
    /// The server of an existing room. Rooms without a known server are on the friends' server.
    /// If no friends' server is set, codes of more than 5 characters belong to the second server.
    /// </summary>
    public ServerAddress ServerIPForJoining(string room) =>
        user.serverFinder.ServerOf(room) ?? ServerFinder.FriendsServer ?? (room.Length > 5 ? ServerIP2nd : ServerIP1st);

    /// <summary>Whether servers.txt or the remote variables name this server.</summary>
    internal bool IsConfiguredServer(string server) => server == Servers.Rooms || server == endpoint || server == endpoint_2nd;

    public Task CheckEnvars() => Update(WebAccess.Timeout);

    async Task Update(double timeout)
    {
        var response = await Web.Post($"{Servers.App}/frolix_app.php", [new("command", "getvars")], timeout);
        if (IsDestroyed)
            return;
        if (!response.IsOk)
        {
            Log.Warning($"No remote variables: {response.Error}");
            return;
        }
        if (response.Bytes.Length == 0)
        {
            Log.Error("downloadhandler empty");
            return;
        }
        if (ParseVariables(response.Bytes) is not { } variables
            || !variables.TryGetProperty("result", out var result)
            || result.ToString() != "Success")
        {
            Log.Error("result is not success");
            return;
        }

        jt = variables;
        endpoint = ReadEndpoint("server_endpoint");
        endpoint_2nd = ReadEndpoint("server_endpoint_2nd");
        l_orvasq_hot = Parse("category_orvasq_hot", l_orvasq_hot);
        l_orvasq_new = Parse("category_orvasq_new", l_orvasq_new);
        l_song_hot = Parse("category_song_hot", l_song_hot);
        l_song_new = Parse("category_song_new", l_song_new);
        d_rm_test_msg = Parse("rm_msg_test", d_rm_test_msg);
        OnUpdatedEnvars?.Invoke(variables);
    }

    /// <summary>
    /// Null if the JSON isn't a valid set.
    /// Converts all values to text once, so that errors appear here and not at the first use.
    /// </summary>
    static JsonElement? ParseVariables(ReadOnlyMemory<byte> json)
    {
        try
        {
            var text = json.Span.StartsWith(Encoding.UTF8.Preamble) ? json[3..] : json;
            var variables = JsonDocument.Parse(text).RootElement;
            if (variables.ValueKind != JsonValueKind.Object)
                return null;
            foreach (var value in variables.EnumerateObject())
                _ = value.Name + TextOf(value.Value);
            return variables;
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException)
        {
            Log.Error($"The remote variables can't be read: {e.Message}");
            return null;
        }
    }

    void OnSuspended(bool asleep)
    {
        if (!asleep && firstFetch != null)
            CheckEnvars().Forget();
    }

    /// <summary>Host and port. Empty if the variable doesn't exist or can't be read.</summary>
    string ReadEndpoint(string key)
    {
        if (Servers.ParseRoomServer(Get(key)) is { } server)
            return server;
        Log.Error($"The remote variable {key} can't be read.");
        return "";
    }

    /// <summary>
    /// Parses a variable that contains JSON as text. Returns the current value if the variable is missing or invalid.
    /// </summary>
    T Parse<T>(string key, T current) where T : class
    {
        if (Get(key) is not { Length: > 0 } text)
            return current;
        if (Json.TryRead<T>(text, out var read))
            return read;
        Log.Error($"The remote variable {key} can't be read.");
        return current;
    }
}
