using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Services;

/// <summary>
/// Base class of the games' word lists. Each region has its own list. It is read from the last download,
/// or from the list that ships with the app, and updated from a spreadsheet in the background.
/// </summary>
public abstract class WordListController : Service, IRegional
{
    /// <summary>Seconds. An older list is updated when the device wakes up.</summary>
    const double MaxListAge = 900;

    /// <summary>Seconds until the next attempt if no server has answered.</summary>
    const double RetryDelay = 60;

    double nextAttemptAt;

    public string s_csv_key = "", docID = "", sheetID = "";

    /// <summary>The list that ships with the app: a file in assets/, such as "lists/hk/undercover.csv".</summary>
    public string defaultCSV = "";

    /// <summary>Whether a region has been applied.</summary>
    public bool b_inited;

    /// <summary>Whether an update has been started. Set to false when the next update is due.</summary>
    public bool b_updatedCSV;

    /// <summary>When the last download succeeded, in seconds since the start. -1 if none has.</summary>
    public double last_update_csv_time = -1;

    /// <summary>The server of the spreadsheets. If empty, lists aren't updated.</summary>
    public string Server { get => field ?? Servers.Spreadsheets; set; }

    /// <summary>The list's name in the log.</summary>
    protected abstract string LogName { get; }

    /// <summary>The name of the list's file in each region's folder, without the extension.</summary>
    public abstract string FileName { get; }

    /// <summary>Loads the region's list: the file lists/[region]/[file].csv, or a newer download.</summary>
    public void ApplyRegion(Regions.Entry region)
    {
        var list = $"{FileName}_{region.name}";
        var (document, sheet) = Servers.Sheet(list);
        InitCSV(list, document, sheet, $"lists/{region.name}/{FileName}.csv");
    }

    /// <summary>
    /// Replaces the words with the contents of a text.
    /// Returns whether the text is good enough to be saved for the next start.
    /// </summary>
    /// <exception cref="FormatException">The text isn't a usable list. The current words stay.</exception>
    public abstract bool ProcessCSV(string csv);

    /// <summary>
    /// Like <see cref="ProcessCSV"/>, but rejects web pages and texts that aren't in UTF-8.
    /// These would otherwise be split into cells too.
    /// </summary>
    bool ProcessUntrusted(string csv)
    {
        if (Web.IsWebPage(csv) || csv.AsSpan().ContainsAny('\uFFFD', '\0'))
            throw new FormatException("this is no list in UTF-8");
        return ProcessCSV(csv);
    }

    protected abstract void Clear();

    /// <summary>Called after an update has brought a different list.</summary>
    protected abstract void OnListUpdated();

    /// <summary>Loads the list of a region.</summary>
    public void InitCSV(string csv_key, string docID, string sheetID, string defaultCSV)
    {
        s_csv_key = csv_key;
        this.docID = docID;
        this.sheetID = sheetID;
        this.defaultCSV = defaultCSV;
        b_inited = true;
        b_updatedCSV = false;
        last_update_csv_time = -1;
        nextAttemptAt = 0;

        // Older versions stored the list in the preferences.
        if (Preferences.Has(csv_key))
        {
            Log.Error("relocate csv");
            DownloadedList = Preferences.GetString(csv_key);
            Preferences.Delete(csv_key);
        }

        if (DownloadedList is { } downloaded && TryProcess(downloaded))
            return;
        if (Assets.Find(defaultCSV) is { } path && TryProcess(File.ReadAllText(path)))
            return;
        Assets.ReportMissing("word list", defaultCSV);
        Clear();
    }

    string? DownloadedList
    {
        get => Platform.Current.Files.ReadText(s_csv_key + ".txt");
        set => Platform.Current.Files.WriteText(s_csv_key + ".txt", value!);
    }

    bool TryProcess(string csv)
    {
        try
        {
            ProcessUntrusted(csv);
            return true;
        }
        catch (FormatException e)
        {
            Log.Error($"{s_csv_key}: {e.Message}");
            return false;
        }
    }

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

    void OnSuspended(bool asleep)
    {
        if (!asleep && b_inited && Clocks.RealTime > last_update_csv_time + MaxListAge)
            b_updatedCSV = false;
    }

    protected override void OnStep()
    {
        if (!b_inited || b_updatedCSV || Server.Length == 0 || docID.Length == 0)
            return;
        if (Clocks.RealTime < nextAttemptAt || ConnectionTester.Instance?.b_hasConnection != true)
            return;
        b_updatedCSV = true;
        UpdateCSV().Forget();
    }

    /// <summary>Downloads the list. If anything fails, the current words stay.</summary>
    /// <returns>Whether the words are up to date.</returns>
    public async Task<bool> UpdateCSV()
    {
        var source = (s_csv_key, docID, sheetID);
        var address = $"{Server}/spreadsheets/d/{Web.Escape(docID)}/export";
        var response = await Web.Post(Web.WithQuery(address, ("format", "csv"), ("id", docID), ("gid", sheetID)), []);

        // If the region has changed meanwhile, this list is no longer needed.
        if (IsDestroyed || source != (s_csv_key, docID, sheetID))
            return false;
        if (!response.IsOk)
        {
            Log.Error("Error downloading: " + response.Error);
            if (response.Status == 0)
            {
                b_updatedCSV = false;
                nextAttemptAt = Clocks.RealTime + RetryDelay;
            }
            return false;
        }

        Log.Info($"downloaded {LogName} CSV");
        try
        {
            if (response.Text != DownloadedList && ProcessUntrusted(response.Text))
            {
                DownloadedList = response.Text;
                OnListUpdated();
            }
            last_update_csv_time = Clocks.RealTime;
            return true;
        }
        catch (FormatException e)
        {
            Log.Error($"Error downloading: {s_csv_key}: {e.Message}");
            return false;
        }
    }
}
