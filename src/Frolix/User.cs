using Frolix.Games.Charades;
using Frolix.Games.Drawing.Guessing;
using Frolix.Games.Songs;
using Frolix.Games.Undercover;
using Frolix.Games.Werewolf;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix;

#pragma warning disable CS8981 // The name is short and in lower case because nearly every file uses it.

/// <summary>
/// Access to the app's services.
/// Each one is null until it has been created. All exist before the first screen is shown.
/// </summary>
public static class user
{
    public static UserDataController data => UserDataController.Instance;
    public static WolfRoom room => WolfRoom.Instance;
    public static RemoteRoom remote => RemoteRoom.Instance;
    public static RemoteMenu remote_menu => RemoteMenu.Instance;
    public static DialogComponent dialog => DialogComponent.Instance;
    public static MenuController menu => MenuController.Instance;
    public static Texts texts => Texts.Instance;
    public static Regions regions => Regions.Instance;
    public static EnvarsController envars => EnvarsController.Instance;
    public static AudioSourceController audio => AudioSourceController.Instance;
    public static FrameRateController frame => FrameRateController.Instance;
    public static ServerFinder serverFinder => ServerFinder.Instance;
    public static HomeGuests guests => HomeGuests.Instance;
    public static Links links => Links.Instance;
    public static IconController icon => IconController.Instance;
    public static WolfNoteData wolf_note => WolfNoteData.Instance;
    public static WolfMarkerData wolf_marker => WolfMarkerData.Instance;
    public static CoverController cover => CoverController.Instance;
    public static GuessController guess => GuessController.Instance;
    public static GuessSongController guess_song => GuessSongController.Instance;
    public static DrawController draw => DrawController.Instance;

    /// <summary>
    /// The interface's text for a key, or the key if there is no text. Placeholders such as "$1" aren't replaced.
    /// </summary>
    public static string loc(string key) => texts?.Find(key) ?? key;

    /// <summary>The interface's text for a key, with its placeholders "$1" to "$5" replaced.</summary>
    public static string loc(string key, params object?[] arguments) => Engine.Label.Format(loc(key), arguments);
}
