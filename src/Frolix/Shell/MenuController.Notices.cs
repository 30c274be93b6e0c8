using System.Globalization;
using System.Text.Json;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Wire;

namespace Frolix.Shell;

/// <summary>Messages from the servers: greetings, requests for a review, and required updates.</summary>
public sealed partial class MenuController
{
    /// <summary>Whether the servers require a newer version. Then no room can be entered any more.</summary>
    public bool b_require_update;

    /// <summary>The page on which players write a review. If empty, they aren't asked for one.</summary>
    internal string ReviewPage { get; set; } = Servers.Store;

    /// <summary>Shows the greeting of a game and then continues. Skips a greeting that the player has hidden.</summary>
    static void ShowGreeting(string game, Action onDone)
    {
        if (FindMessage($"{game}_greetings_msg") is not var (message, layout))
        {
            onDone();
            return;
        }

        var key = $"{game}_greetings_msg_shown";
        var hash = Hash(message);
        if (Preferences.GetInt(key) == hash
            || !TryShowMessage(layout, message, onDone, null, away => Preferences.SetInt(key, away ? hash : 0)))
        {
            onDone();
        }
    }

    /// <summary>
    /// A message and the layout of its dialog, in the language of the interface if both are translated.
    /// Null if there is no message.
    /// </summary>
    static (string Message, string Layout)? FindMessage(string key)
    {
        if (Read("") is not { } plain)
            return null;
        return Read($"_{user.texts.CurrentLanguage}") ?? plain;

        (string, string)? Read(string language) =>
            user.envars.Contains(key + language) && user.envars.Contains($"{key}_vars{language}")
                ? (user.envars.Get(key + language), user.envars.Get($"{key}_vars{language}"))
                : null;
    }

    /// <summary>False if the layout is invalid. It comes from a server.</summary>
    static bool TryShowMessage(string layout, string message, Action confirm, Action? cancel, Action<bool>? dismiss)
    {
        try
        {
            user.dialog.ShowJson(layout, message, confirm, cancel, dismiss);
            return true;
        }
        catch (JsonException e)
        {
            Log.Error($"A message's layout can't be read: {e.Message}");
            return false;
        }
    }

    /// <summary>A hash that is the same in every run, and never 0 (FNV-1a).</summary>
    static int Hash(string text)
    {
        var hash = 2166136261;
        foreach (var c in text)
            hash = (hash ^ c) * 16777619;
        return hash == 0 ? 1 : (int)hash;
    }

    void _updatedEnvars(JsonElement _)
    {
        if (!user.envars.Contains("required_version_fire")
            || JUtils.GetVersionVal(ProgramVersion.Number) >= JUtils.GetVersionVal(user.envars.Get("required_version_fire")))
        {
            return;
        }

        b_require_update = true;
        var translated = $"update_message_fire_{user.texts.CurrentLanguage}";
        UpdateComponent.Instance.Init(user.envars.Get(user.envars.Contains(translated) ? translated : "update_message_fire"));
        Open(UIView.Update);
    }

    void _onFinishedShowView(UIView view)
    {
        if (view == UIView.Title)
            BeginAdverts();
        if (view == UIView.ChooseGame)
            AskForNotificationsOrReview();
        else if (view == UIView.Title && !b_init)
            FinishStart();
    }

    /// <summary>Does nothing if there is no advert service, or if the adverts have already begun.</summary>
    internal void BeginAdverts()
    {
        if (AdsController.Instance.TryInit())
            Object.Add(new BannerController(Object.Get<ScreenSizeWidget>()!));
    }

    /// <summary>Asks frequent players for one thing at a time: push notifications, or a review.</summary>
    void AskForNotificationsOrReview()
    {
        var plays = user.data.playTimes;
        var playsNow = plays - i_playTimes_thisSession;
        if (!user.regions.AskedForFCM()
            && playsNow > 0
            && ReadNumber("notif_play_times") is > 0 and var enough
            && plays >= enough)
        {
            user.regions.AskForFCM();
            return;
        }

        if (ReviewPage.Length == 0 || user.data.reviewed)
            return;
        if (ReadNumber("review_play_times_session") is not { } minPlaysNow || ReadNumber("review_play_times") is not { } minPlays)
            return;
        if (playsNow < minPlaysNow || plays < minPlays || FindMessage("review_msg") is not var (message, layout))
            return;
        if (TryShowMessage(layout, message, Agree, () => Answer("no"), null))
            Report("asked_review");

        void Agree()
        {
            Answer("yes");
            Platform.Current.OpenAddress(ReviewPage);
        }

        static void Answer(string answer)
        {
            user.data.reviewed = true;
            Report($"asked_review_{answer}");
        }

        static void Report(string name) => user.links.LogEvent(name, ("platform", Environment.OSVersion.Platform));
    }

    static int? ReadNumber(string key) =>
        int.TryParse(user.envars.Get(key), CultureInfo.InvariantCulture, out var value) ? value : null;
}
