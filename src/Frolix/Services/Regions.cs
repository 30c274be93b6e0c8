using System.Text.Json;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>A service that depends on the region, for example for its words or its voice.</summary>
public interface IRegional
{
    void ApplyRegion(Regions.Entry region);
}

/// <summary>
/// The content region: Hong Kong, Taiwan or international.
/// It decides the interface's language and the games' word lists.
/// The user's choice comes first, then the country of the device, then the system's language.
/// </summary>
public sealed class Regions : Service
{
    /// <param name="name">"hk", "tw" or "intl".</param>
    /// <param name="localization_key">The region's interface language.</param>
    public sealed record Entry(string name, string localization_key)
    {
        /// <summary>The narrator's voice in Werewolf.</summary>
        public string wolfaudio => name;

        public string notification_topic => $"region_{name}";
    }

    public static Regions Instance => FindService<Regions>();

    /// <summary>Called after a region has been applied.</summary>
    public event Action? OnUpdatedLocale;

    /// <summary>Called after the country has become known.</summary>
    public event Action? OnUpdatedCountry;

    public readonly List<Entry> l_entries =
    [
        new("hk", Texts.CHINESE_TRAD),
        new("tw", Texts.CHINESE_TRAD),
        new("intl", Texts.ENGLISH),
    ];

    /// <summary>The country's code. Null until it is known.</summary>
    public string? country { get; private set; }

    /// <summary>Always used instead of the user's choice. Meant for pictures of screens.</summary>
    public string? FixedRegion { get; init; }

    public string currentLocale => FixedRegion ?? (user.data.locale is { Length: > 0 } chosen ? chosen : defaultLocale);

    public string defaultLocale => country switch
    {
        "HK" or "HKG" => "hk",
        "TW" or "TWN" => "tw",
        _ when user.texts.FixedLanguage == Texts.CHINESE_TRAD => "hk",
        _ when IsTraditionalChinese(Platform.Current.PreferredLanguages.FirstOrDefault("")) => "hk",
        _ => "intl",
    };

    public Entry? currentEntry => Find(currentLocale);

    /// <summary>
    /// Applies the region at the start. This service is created last, so that all others can receive the region.
    /// </summary>
    protected override void OnCreate()
    {
        base.OnCreate();
        SetEntry(currentLocale);
    }

    protected override void OnStart() => CheckCountry().Forget();

    /// <summary>Applies a region without saving it.</summary>
    public void SetEntry(string name)
    {
        if (Find(name) is not { } entry)
            return;
        if (AskedForFCM())
            SubscribeToTopic(entry);
        user.texts.SetCurrentLanguage(entry.localization_key, name);
        foreach (var service in Platform.Current.Services.Values.OfType<IRegional>())
            service.ApplyRegion(entry);
        OnUpdatedLocale?.Invoke();
        user.links.SetAttribute("game_language", name);
    }

    /// <summary>Gives the drawing game the words of a room's region.</summary>
    public void SetDrawEntry(string name)
    {
        if (Find(name) is { } entry)
            user.draw.ApplyRegion(entry);
    }

    /// <summary>Saves a region as the user's choice and applies it.</summary>
    public void SaveLocale(string region)
    {
        user.data.locale = region;
        SetEntry(region);
    }

    /// <summary>Shows the interface in a region's language, as a preview.</summary>
    public void SetLanguage(string region)
    {
        if (Find(region) is { } entry)
            user.texts.SetCurrentLanguage(entry.localization_key, region);
    }

    public void AskForFCM()
    {
        user.links.AskForFCM();
        if (currentEntry is { } entry)
            SubscribeToTopic(entry);
    }

    /// <summary>Subscribes to the push messages of this region, and unsubscribes from the other regions.</summary>
    void SubscribeToTopic(Entry entry)
    {
        foreach (var other in l_entries.Where(e => e != entry))
            user.links.UnsubscribeNotificationTopic(other.notification_topic);
        user.links.SubscribeNotificationTopic(entry.notification_topic);
    }

    public bool AskedForFCM() => user.links.AskedForFCM();

    public async Task CheckCountry()
    {
        if (Servers.Geolocation.Length == 0)
            return;
        var response = await Web.Get(Servers.Geolocation);
        if (!response.IsOk || IsDestroyed || ParseCountry(response.Text) is not { } found)
            return;

        country = found;
        if (user.data.locale.Length == 0)
            SetEntry(defaultLocale);
        OnUpdatedCountry?.Invoke();
        Log.Info($"User's Country: \"{found}\"");
    }

    static string? ParseCountry(string text)
    {
        try
        {
            using var reply = JsonDocument.Parse(text);
            if (reply.RootElement.GetProperty("status").GetString() == "success")
                return reply.RootElement.GetProperty("countryCode").GetString();
            Log.Error("Unsuccessful geo data request");
        }
        catch (Exception e) when (e is JsonException or KeyNotFoundException or InvalidOperationException)
        {
            Log.Error($"Could not get geo data: {e.Message}");
        }
        return null;
    }

    Entry? Find(string name) => l_entries.Find(e => e.name == name);

    static bool IsTraditionalChinese(string language) =>
        language is "zh-TW" or "zh-HK" or "zh-MO" || language.StartsWith("zh-Hant", StringComparison.Ordinal);
}
