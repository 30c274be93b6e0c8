using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using SkiaSharp;

namespace Frolix.Games.Charades;

/// <summary>A list of words that the players have written.</summary>
public sealed class GuessCustom
{
    public string s_name = "";
    public List<string> l_list = [];
}

/// <summary>The words of charades by category, the categories' pictures, and the players' own lists.</summary>
public sealed class GuessController : CategoryListController<string>
{
    /// <summary>The only word of a round if its categories have none.</summary>
    const string NoWords = "NO WORDS";

    /// <summary>The file in which own lists are kept if they can't be read, so that they can be repaired.</summary>
    const string DamagedListsKey = "custom_damaged";

    const int PictureSize = 720;

    /// <summary>Decoding a large picture takes 250 MB, so only one is decoded at a time.</summary>
    readonly SemaphoreSlim decodingLock = new(1);

    public GuessController() => s_csv_key = "guess_csv";

    public static GuessController Instance => FindService<GuessController>();

    public event Action? OnUpdated;

    /// <summary>Raised when the picture of a category has been loaded.</summary>
    public event Action<string>? OnTexDownloaded;

    /// <summary>The pictures of categories that have no built-in one.</summary>
    public Dictionary<string, SKImage> tex { get; } = [];

    /// <summary>The players' own lists.</summary>
    public List<GuessCustom> l_custom { get; private set; } = [];

    protected override string LogName => "guess";

    public override string FileName => "charades";

    protected override string PlayedKey => "guess_played";

    protected override string ShuffleKey => "guess_controller";

    protected override void OnStart()
    {
        base.OnStart();
        LoadCustom();
    }

    protected override bool TryRead(ReadOnlySpan<string> cells, out string word)
    {
        word = cells[0];
        return true;
    }

    protected override string TextOf(string word) => word;

    protected override void OnListUpdated() => OnUpdated?.Invoke();

    public override bool ProcessCSV(string csv)
    {
        var isGood = base.ProcessCSV(csv);
        RefreshDownload();
        return isGood;
    }

    /// <summary>All words of these categories, shuffled.</summary>
    public List<string> GetPhrases(IReadOnlyList<string> keys) => Pick(keys) is { Count: > 0 } words ? words : [NoWords];

    /// <summary>About this many words, with an equal share of each category.</summary>
    public List<string> GetPhrasesBalanced(IReadOnlyList<string> keys, IReadOnlyCollection<string> exclude, int size) =>
        keys.Count == 0 ? [] : PickBalanced(keys, exclude, (size + keys.Count - 1) / keys.Count);

    // ---- pictures

    /// <summary>Loads or downloads the pictures that are still missing.</summary>
    public void RefreshDownload()
    {
        foreach (var key in map.Keys.Where(key => !tex.ContainsKey(key) && !CategoryPicture.IsBuiltIn(key)))
            LoadPicture(key).Forget();
    }

    async Task LoadPicture(string key)
    {
        // The key comes from outside the app and is used in a file name.
        if (!CategoryPicture.IsSafeInFileName(key))
            return;

        var files = Platform.Current.Files;
        var name = key + ".png";
        if (files.ReadBytes(name) is { } storedBytes && await TryAddPicture(key, storedBytes))
            return;
        if (Servers.Site.Length == 0)
            return;

        Log.Info($"Load from URL: {name}");
        var response = await Web.Get($"{Servers.Site}/frolix_app/{name}");
        if (IsDestroyed)
            return;
        if (!response.IsOk)
            Log.Warning($"{name}: {response.Error}");
        else if (await TryAddPicture(key, response.Bytes))
            await Platform.Current.RunInBackground(() => files.WriteBytes(name, response.Bytes));
    }

    async Task<bool> TryAddPicture(string key, byte[] bytes)
    {
        await decodingLock.WaitAsync();
        try
        {
            if (await Platform.Current.RunInBackground(() => PictureFile.Decode(bytes, PictureSize)) is not { } picture
                || IsDestroyed)
            {
                return false;
            }

            tex[key] = picture;
        }
        finally
        {
            decodingLock.Release();
        }
        OnTexDownloaded?.Invoke(key);
        return true;
    }

    // ---- the players' own lists

    void LoadCustom()
    {
        var text = user.data.custom_cats;
        if (text.Length == 0)
            return;
        if (!Json.TryRead(text, out List<GuessCustom?>? lists))
        {
            user.data.SavePersistant(DamagedListsKey, text);
            Log.Warning($"The players' own lists can't be read; they are kept in {DamagedListsKey}.txt.");
            return;
        }

        l_custom = [.. lists!.OfType<GuessCustom>()];
        // The app may have been closed while a line was still empty.
        foreach (var list in l_custom)
            list.l_list.RemoveAll(string.IsNullOrWhiteSpace);
    }

    public void SaveCustom() => user.data.custom_cats = Json.Write(l_custom);

    /// <summary>Sends the lists to the app's web server. The app doesn't need the response.</summary>
    public void PostCustom() => SendCustomLists().Forget();

    static async Task SendCustomLists()
    {
        var response = await Web.Post(
            $"{Servers.App}/frolix_app.php",
            [new("command", "custom"), new("uid", user.data.UID), new("details", user.data.custom_cats)]);
        Log.Info($"custom lists: {response.Error ?? response.Text}");
    }
}
