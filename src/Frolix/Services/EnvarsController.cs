using System.Text;
using System.Text.Json;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Services;

/// <summary>
/// Values that the app's web server hands out: which room server to use, greetings, prompts, badges. The last accepted set
/// stays in force until a new one is; readers ask by key whenever they need one.
/// </summary>
public sealed class EnvarsController : Service
{
    /// <summary>Seconds for which a script that didn't answer before keeps somebody from a room.</summary>
    const double ScriptTimeout = 4;

    JsonElement? jt;
    Task<bool>? firstFetch;
    string endpoint = "", endpoint_2nd = "";
    List<string> l_orvasq_hot = [], l_orvasq_new = [], l_song_hot = [], l_song_new = [];

    public static EnvarsController Instance => FindService<EnvarsController>();

    /// <summary>The room server's host when the set names none.</summary>
    public static string defaultServerIP => Servers.Rooms;

    /// <summary>After each accepted set.</summary>
    public event Action<JsonElement>? OnUpdatedEnvars;

    /// <summary>Quick messages of the tile game's board, by content region.</summary>
    public Dictionary<string, List<string>> d_rm_test_msg { get; private set; } = [];

    /// <summary>
    /// For hosting a room. Whoever needs a server asks this or <see cref="ServerIPForJoining"/>;
    /// <see cref="ServerFinder"/> knows where the friends are.
    /// </summary>
    public ServerAddress ServerIP => user.serverFinder.ServerOverride ?? ConfiguredServer;

    /// <summary>What the app's own settings and the set say of it.</summary>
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

    /// <summary>Fetches the first set; later calls only wait for that.</summary>
    /// <returns>Whether there is one.</returns>
    public Task<bool> Init() => firstFetch ??= Fetch(WebAccess.Timeout);

    async Task<bool> Fetch(double timeout)
    {
        await Update(timeout);
        return jt != null;
    }

    /// <summary>
    /// Where the first set may name the room server, waits until it is there or was asked for in vain.
    /// What was in vain before is tried again.
    /// </summary>
    public Task WaitForVariables()
    {
        if (!Servers.HasAppServer || ServerFinder.FriendsServer != null)
            return Task.CompletedTask;
        if (jt == null && firstFetch is { IsCompleted: true })
            firstFetch = Fetch(ScriptTimeout);
        return Init();
    }

    /// <summary>Whether the set has this key and, when one is given, exactly this value.</summary>
    public bool Contains(string key, string? value = null)
    {
        if (jt is not { } variables || !variables.TryGetProperty(key, out var member))
            return false;
        return value == null || TextOf(member) == value;
    }

    /// <summary>The value as text; empty when there is none.</summary>
    public string Get(string key) => jt is { } variables && variables.TryGetProperty(key, out var member) ? TextOf(member) : "";

    static string TextOf(JsonElement value) =>
        value.ValueKind is JsonValueKind.True or JsonValueKind.False ? value.GetRawText() : value.ToString();

    public bool IsOrvasqHot(string category) => l_orvasq_hot.Contains(category);

    public bool IsOrvasqNew(string category) => l_orvasq_new.Contains(category);

    public bool IsSongHot(string category) => l_song_hot.Contains(category);

    public bool IsSongNew(string category) => l_song_new.Contains(category);

    /// <summary>
    /// The server of a room that exists: where it was found. Else the second one gives out codes of more than 5 characters.
    /// </summary>
    public ServerAddress ServerIPForJoining(string room) =>
        user.serverFinder.ServerOf(room) ?? ServerFinder.FriendsServer ?? (room.Length > 5 ? ServerIP2nd : ServerIP1st);

    /// <summary>The app's own settings or the set name this server.</summary>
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

    /// <summary>Null when it is no set, or when one of its values can't be read: that would only show when somebody asks for it.</summary>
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

    /// <summary>Host and port; empty when the set names none.</summary>
    string ReadEndpoint(string key)
    {
        if (Servers.ParseRoomServer(Get(key)) is { } server)
            return server;
        Log.Error($"The remote variable {key} can't be read.");
        return "";
    }

    /// <summary>A value that is JSON within a text. An absent or unreadable one leaves things as they were.</summary>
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
