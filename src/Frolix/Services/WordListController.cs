using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Services;

/// <summary>
/// The base of the games' word lists. A list belongs to a content region; it is read from the copy that was downloaded
/// last, else from the one that ships with the app, and is refreshed from a spreadsheet in the background.
/// </summary>
public abstract class WordListController : Service, IRegional
{
    /// <summary>A list this old, in seconds, is refreshed when the machine wakes up.</summary>
    const double MaxListAge = 900;

    /// <summary>Seconds until the next try while no server answers.</summary>
    const double RetryDelay = 60;

    double nextAttemptAt;

    public string s_csv_key = "", docID = "", sheetID = "";

    /// <summary>The list that ships with the app: a file below assets/, such as "lists/hk/undercover.csv".</summary>
    public string defaultCSV = "";

    /// <summary>A region has been chosen.</summary>
    public bool b_inited;

    /// <summary>The refresh of this period has begun.</summary>
    public bool b_updatedCSV;

    /// <summary>Seconds since start of the last download that succeeded; -1 for none.</summary>
    public double last_update_csv_time = -1;

    /// <summary>Where the spreadsheets are; nothing is refreshed while it is empty.</summary>
    public string Server { get => field ?? Servers.Spreadsheets; set; }

    /// <summary>What the log calls this list.</summary>
    protected abstract string LogName { get; }

    /// <summary>The name of its file in each region's folder, without ending.</summary>
    public abstract string FileName { get; }

    /// <summary>Takes over the region's words: those of the file lists/[region]/[file].csv, or newer ones.</summary>
    public void ApplyRegion(Regions.Entry region)
    {
        var list = $"{FileName}_{region.name}";
        var (document, sheet) = Servers.Sheet(list);
        InitCSV(list, document, sheet, $"lists/{region.name}/{FileName}.csv");
    }

    /// <summary>Takes over the words of a text. Returns whether the text is good enough to be kept for the next start.</summary>
    /// <exception cref="FormatException">There is nothing to play with in it. The words so far are left as they are.</exception>
    public abstract bool ProcessCSV(string csv);

    /// <summary>
    /// The same for a text that came from elsewhere:
    /// a web page in place of the list, or one that isn't in UTF-8, has cells and rows too.
    /// </summary>
    bool ProcessUntrusted(string csv)
    {
        if (Web.IsWebPage(csv) || csv.AsSpan().ContainsAny('\uFFFD', '\0'))
            throw new FormatException("this is no list in UTF-8");
        return ProcessCSV(csv);
    }

    protected abstract void Clear();

    /// <summary>Announces that a refresh has brought another list.</summary>
    protected abstract void OnListUpdated();

    /// <summary>Changes to the list of a region.</summary>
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

        // Older versions kept the list among the settings.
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

    /// <summary>Downloads the list now. Whatever goes wrong, the words so far stay.</summary>
    /// <returns>Whether they are the newest.</returns>
    public async Task<bool> UpdateCSV()
    {
        var source = (s_csv_key, docID, sheetID);
        var address = $"{Server}/spreadsheets/d/{Web.Escape(docID)}/export";
        var response = await Web.Post(Web.WithQuery(address, ("format", "csv"), ("id", docID), ("gid", sheetID)), []);

        // The region may have changed meanwhile; then this list is not the one that is wanted.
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
