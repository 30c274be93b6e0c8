using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>
/// Links that open the app.
/// The methods for analytics and push messages send nothing. They only write to the log, at its lowest level.
/// </summary>
public sealed class Links : Service
{
    public static Links Instance => FindService<Links>();

    /// <summary>Called with a link that has been opened.</summary>
    public event Action<string>? OnDynamicLink;

    /// <summary>The last link that hasn't been handled. Empty if there is none.</summary>
    public string pendingDynamicLink { get; private set; } = "";

    public void LogEvent(string name, params ReadOnlySpan<(string Name, object Value)> parameters)
    {
        if (Log.Threshold == LogLevel.Info)
            Log.Info($"event {name} {string.Join(", ", parameters.ToArray())}");
    }

    public void SetAttribute(string key, string value) => LogEvent("attribute", (key, value));

    /// <summary>Saves that the user was asked about push messages.</summary>
    public void AskForFCM() => Preferences.SetInt("asked_for_fcm", 1);

    public void SubscribeNotificationTopic(string topic) => LogEvent("subscribe", ("topic", topic));

    public void UnsubscribeNotificationTopic(string topic) => LogEvent("unsubscribe", ("topic", topic));

    public bool AskedForFCM() => Preferences.GetInt("asked_for_fcm") == 1;

    /// <summary>Receives a link with which the app was started, or that was opened while it was running.</summary>
    public void ReceiveLink(string link)
    {
        pendingDynamicLink = link;
        OnDynamicLink?.Invoke(link);
    }

    public void ConsumeDLink() => pendingDynamicLink = "";
}
