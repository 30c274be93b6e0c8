using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Numerics;
using System.Security.Cryptography;
using System.Text;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Wire;

namespace Frolix.Services;

/// <summary>
/// The user's data: name and picture, settings, counters, and rooms to return to.
/// This file has single values. The others have each game's last settings and the record files.
/// </summary>
public sealed partial class UserDataController : Service
{
    public static UserDataController Instance => FindService<UserDataController>();

    public event Action? UpdatedName, UpdatedSE, UpdatedBGM, UpdatedVib;

    /// <summary>The user's ID in rooms, pictures and requests. Each profile folder has a different one.</summary>
    public string UID { get; private set; } = "";

    /// <summary>
    /// Secrets that prove the user's identity: one for the app's own servers,
    /// and one to calculate the secrets for friends' servers.
    /// </summary>
    string secret = "", friendsServerSecret = "";

    // ---- profile

    /// <summary>Never blank. The default name replaces an empty one.</summary>
    public string profileName
    {
        get
        {
            var name = GetString("name", "");
            return string.IsNullOrWhiteSpace(name) ? user.loc("default_player") : name;
        }
        set => SetIfChanged("name", value, profileName, UpdatedName);
    }

    /// <summary>0 is an icon, 1 a photo.</summary>
    public int profilePicType
    {
        get => Preferences.GetInt("profile_pic_type");
        set => Preferences.SetInt("profile_pic_type", value);
    }

    /// <summary>Whether the photo comes from a file, and not from the camera.</summary>
    public bool profilePicFromCrop
    {
        get => IsSet("profile_pic_from_crop");
        set => SetFlag("profile_pic_from_crop", value);
    }

    /// <summary>The numbers of the icon's head, body and background, separated by commas.</summary>
    public string profilePicIconID
    {
        get => GetString("profile_pic_icon_id", "0,0");
        set => SetString("profile_pic_icon_id", value);
    }

    /// <summary>The numbers of the icon's head, body and background.</summary>
    public Vector3 profilePicIcon
    {
        get => ParseIcon(profilePicIconID);
        set => profilePicIconID = string.Create(CultureInfo.InvariantCulture, $"{(int)value.X},{(int)value.Y},{(int)value.Z}");
    }

    /// <summary>Whether the user has a profile. It may be a random one.</summary>
    public bool enteredProfile
    {
        get => IsSet("enteredProfile");
        set => SetFlag("enteredProfile", value);
    }

    /// <summary>Gives a new user a random animal. Every screen that shows the profile calls this first.</summary>
    public void CreateRandomProfile()
    {
        if (enteredProfile)
            return;
        profilePicType = 0;
        var head = JUtils.Random.Next(0, AvatarLook.Heads.Count);
        var body = JUtils.Random.Next(0, AvatarLook.Bodies.Count);
        profilePicIcon = new Vector3(head, body, 0);
        enteredProfile = true;
    }

    // ---- sound, vibration, charades

    /// <summary>Effects volume, 0 to 1.</summary>
    public float se
    {
        get => GetFloat(VolumeKey("se2"), .78f);
        set => SetIfChanged(VolumeKey("se2"), value, se, UpdatedSE);
    }

    /// <summary>Music volume, 0 to 1.</summary>
    public float bgm
    {
        get => GetFloat(VolumeKey("bgm2"), .78f);
        set => SetIfChanged(VolumeKey("bgm2"), value, bgm, UpdatedBGM);
    }

    /// <summary>
    /// Whether this device is the narrator at a table.
    /// Both volumes then have separate values, which the host has tested at the table.
    /// </summary>
    public bool isNarrating
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            UpdatedBGM?.Invoke();
            UpdatedSE?.Invoke();
        }
    }

    string VolumeKey(string normalKey) => isNarrating ? normalKey + "_telling" : normalKey;

    public bool vib
    {
        get => !IsSet("vib");
        set
        {
            SetInverted("vib", value);
            UpdatedVib?.Invoke();
        }
    }

    // ---- counters and markers

    /// <summary>The first version of the app that was installed.</summary>
    public float version => GetFloat("version", 0);

    public int launchTimes
    {
        get => Preferences.GetInt("launchTimes");
        set => Preferences.SetInt("launchTimes", value);
    }

    /// <summary>The number of finished games.</summary>
    public int playTimes
    {
        get => Preferences.GetInt("playTimes");
        set => Preferences.SetInt("playTimes", value);
    }

    /// <summary>Whether the user has answered the question for a review.</summary>
    public bool reviewed
    {
        get => IsSet("reviewed");
        set
        {
            if (value)
                Set("reviewed");
            else
                Unset("reviewed");
        }
    }

    /// <summary>The region that the user has chosen. If empty, the app chooses one.</summary>
    public string locale
    {
        get => GetString("locale", "");
        set => SetIfChanged("locale", value, locale);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        UID = LoadDeviceId("device_id.txt", "uid");
        secret = LoadDeviceId("device_secret.txt", "secret");
        friendsServerSecret = LoadDeviceId("device_visits.txt", "secret_visits");
        if (!JUtils.SupportsHapticVibration)
            vib = false;
        if (!Preferences.Has("version"))
            SetFloat("version", JUtils.GetVersionVal(ProgramVersion.Number));
        SetString("uid", UID);
        SetString("secret", secret);
        SetString("secret_visits", friendsServerSecret);
    }

    /// <summary>
    /// The secret that proves the user's identity to a server, because everybody in a room knows the <see cref="UID"/>.
    /// Each friends' server gets a different secret, so that it can't impersonate the user on other servers.
    /// </summary>
    public string SecretFor(ServerAddress server)
    {
        if (server.Server == Servers.Rooms || server.Server == LocalServer.Address)
            return secret;
        var name = server.Key.Length > 0 ? server.Key : server.Server;
        var proof = HMACSHA256.HashData(Encoding.UTF8.GetBytes(friendsServerSecret), Encoding.UTF8.GetBytes(name));
        return Convert.ToHexStringLower(proof);
    }

    protected override void OnStart() => launchTimes++;

    protected override void OnDestroy()
    {
        FinishSavingGame();
        base.OnDestroy();
    }

    // ---- access to the preferences, for other classes

    public string GetString(string key, string fallback) => Preferences.GetString(key, fallback);

    public void SetString(string key, string value) => Preferences.SetString(key, value);

    public float GetFloat(string key, float fallback) => Preferences.GetFloat(key, fallback);

    public void SetFloat(string key, float value) => Preferences.SetFloat(key, value);

    public bool IsSet(string key) => Preferences.GetInt(key) == 1;

    public void Set(string key) => Preferences.SetInt(key, 1);

    public void Unset(string key) => Preferences.Delete(key);

    static void SetFlag(string key, bool value) => Preferences.SetInt(key, value ? 1 : 0);

    /// <summary>Saves an option that is on by default. "On" deletes the preference.</summary>
    void SetInverted(string key, bool value)
    {
        if (value)
            Unset(key);
        else
            Set(key);
    }

    void SetIfChanged(string key, string value, string current, Action? changed = null)
    {
        if (value == current)
            return;
        SetString(key, value);
        changed?.Invoke();
    }

    void SetIfChanged(string key, float value, float current, Action? changed = null)
    {
        if (value == current)
            return;
        SetFloat(key, value);
        changed?.Invoke();
    }

    /// <summary>
    /// Reads a value that is stored as JSON. Null if there is none, or if it can't be used.
    /// Such a value is moved to a second key, so that it isn't overwritten.
    /// </summary>
    public T? ReadStored<T>(string key, Predicate<T>? isUsable = null) where T : class
    {
        var text = GetString(key, "");
        if (text.Length == 0)
            return null;
        if (Json.TryRead<T>(text, out var value) && isUsable?.Invoke(value) != false)
            return value;
        Log.Error($"The stored value \"{key}\" with {text.Length} characters can't be read and is put aside.");
        SetString(key + "_damaged", text);
        Unset(key);
        return null;
    }

    static Vector3 ParseIcon(string text)
    {
        var parts = text.Split(',');
        var icon = new int[3];
        if (parts.Length < 2)
            return Vector3.Zero;
        for (var i = 0; i < Math.Min(3, parts.Length); i++)
            if (!int.TryParse(parts[i], NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out icon[i]))
                return Vector3.Zero;
        return new Vector3(icon[0], icon[1], icon[2]);
    }

    /// <summary>
    /// Loads an ID that is stored in a file and in the preferences. If one of the two is lost, the user keeps the ID.
    /// </summary>
    static string LoadDeviceId(string name, string preference)
    {
        var files = Platform.Current.Files;
        var id = files.ReadText(name)?.Trim();
        if (IsId(id))
            return id;

        id = Preferences.GetString(preference);
        if (!IsId(id))
        {
            Log.Notice($"A new \"{preference}\" is created, because the profile folder has none.");
            id = Guid.NewGuid().ToString();
        }
        files.WriteText(name, id);
        return id;

        static bool IsId([NotNullWhen(true)] string? text) => Guid.TryParseExact(text, "D", out _);
    }
}
