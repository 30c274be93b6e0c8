using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>
/// Analytics, push messages and links that open the app. A desktop app sends nothing to anybody: events only show in the
/// log at its lowest level. Links are real.
/// </summary>
public sealed class Links : Service
{
    public static Links Instance => FindService<Links>();

    /// <summary>The app was opened through a link.</summary>
    public event Action<string>? OnDynamicLink;

    /// <summary>The last link that nobody has taken yet; empty for none.</summary>
    public string pendingDynamicLink { get; private set; } = "";

    public void LogEvent(string name, params ReadOnlySpan<(string Name, object Value)> parameters)
    {
        if (Log.Threshold == LogLevel.Info)
            Log.Info($"event {name} {string.Join(", ", parameters.ToArray())}");
    }

    public void SetAttribute(string key, string value) => LogEvent("attribute", (key, value));

    /// <summary>Remembers that the user was asked for push messages.</summary>
    public void AskForFCM() => Preferences.SetInt("asked_for_fcm", 1);

    public void SubscribeNotificationTopic(string topic) => LogEvent("subscribe", ("topic", topic));

    public void UnsubscribeNotificationTopic(string topic) => LogEvent("unsubscribe", ("topic", topic));

    public bool AskedForFCM() => Preferences.GetInt("asked_for_fcm") == 1;

    /// <summary>Takes the link that the app was started with, or was handed while it runs.</summary>
    public void ReceiveLink(string link)
    {
        pendingDynamicLink = link;
        OnDynamicLink?.Invoke(link);
    }

    public void ConsumeDLink() => pendingDynamicLink = "";
}
