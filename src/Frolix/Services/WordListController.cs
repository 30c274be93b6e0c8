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
    const double Fresh = 900;

    /// <summary>Seconds until the next try while no server answers.</summary>
    const double Pause = 60;

    double due;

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
    protected abstract string Kind { get; }

    /// <summary>The name of its file in each region's folder, without ending.</summary>
    public abstract string FileName { get; }

    /// <summary>Takes over the region's words: those of the file lists/[region]/[file].csv, or newer ones.</summary>
    public void Follow(Regions.Entry region)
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
    bool ProcessForeign(string csv)
    {
        if (Web.IsPage(csv) || csv.AsSpan().ContainsAny('\uFFFD', '\0'))
            throw new FormatException("this is no list in UTF-8");
        return ProcessCSV(csv);
    }

    protected abstract void Clear();

    /// <summary>Announces that a refresh has brought another list.</summary>
    protected abstract void Updated();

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
        due = 0;

        // Older versions kept the list among the settings.
        if (Preferences.Has(csv_key))
        {
            Log.Error("relocate csv");
            Stored = Preferences.GetString(csv_key);
            Preferences.Delete(csv_key);
        }

        if (Stored is { } stored && Take(stored))
            return;
        if (Assets.Find(defaultCSV) is { } path && Take(File.ReadAllText(path)))
            return;
        Assets.ReportMissing("word list", defaultCSV);
        Clear();
    }

    string? Stored
    {
        get => Platform.Current.Files.ReadText(s_csv_key + ".txt");
        set => Platform.Current.Files.WriteText(s_csv_key + ".txt", value!);
    }

    bool Take(string csv)
    {
        try
        {
            ProcessForeign(csv);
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
        Platform.Current.Suspended += OnSuspended;
    }

    protected override void OnDestroy()
    {
        Platform.Current.Suspended -= OnSuspended;
        base.OnDestroy();
    }

    void OnSuspended(bool asleep)
    {
        if (!asleep && b_inited && Clocks.RealTime > last_update_csv_time + Fresh)
            b_updatedCSV = false;
    }

    protected override void OnStep()
    {
        if (!b_inited || b_updatedCSV || Server.Length == 0 || docID.Length == 0)
            return;
        if (Clocks.RealTime < due || ConnectionTester.Instance?.b_hasConnection != true)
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
        var answer = await Web.Post(Web.WithQuery(address, ("format", "csv"), ("id", docID), ("gid", sheetID)), []);

        // The region may have changed meanwhile; then this list is not the one that is wanted.
        if (IsDestroyed || source != (s_csv_key, docID, sheetID))
            return false;
        if (!answer.IsOk)
        {
            Log.Error("Error downloading: " + answer.Error);
            if (answer.Status == 0)
            {
                b_updatedCSV = false;
                due = Clocks.RealTime + Pause;
            }
            return false;
        }

        Log.Info($"downloaded {Kind} CSV");
        try
        {
            if (answer.Text != Stored && ProcessForeign(answer.Text))
            {
                Stored = answer.Text;
                Updated();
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
