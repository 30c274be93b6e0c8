using Frolix.Engine;

namespace Frolix.Devtools.Lists;

/// <summary>Fetches a sheet of words, keeps it among the app's lists and shows single columns.</summary>
/// <param name="server">Where the spreadsheets are.</param>
/// <param name="folder">Where lists are kept.</param>
sealed class CSVTest(string server, string folder)
{
    /// <summary>The words by the name of their column.</summary>
    public Dictionary<string, List<string>> _dict { get; } = [];

    /// <param name="assetName">The list's file, without its ending; empty to keep none.</param>
    /// <returns>What went wrong; null when the sheet is here.</returns>
    public async Task<string?> Download(string docId, string sheetId, string assetName)
    {
        if (assetName != Path.GetFileName(assetName) || assetName.StartsWith('.'))
            return $"{assetName} is no name for a file.";

        var address = Web.WithQuery($"{server}/spreadsheets/d/{Web.Escape(docId)}/export", ("format", "csv"));
        var response = await Web.Post(sheetId.Length == 0 ? address : $"{address}&gid={Web.Escape(sheetId)}", []);
        if (!response.IsOk)
            return $"Error downloading: {response.Error}";

        ProcessCSV(response.Text);
        if (assetName.Length > 0)
            File.WriteAllText(Path.Combine(Directory.CreateDirectory(folder).FullName, assetName + ".csv"), response.Text);
        return null;
    }

    /// <summary>Splits at every comma, also in quotes. Cells without a column are dropped; columns of one name are one.</summary>
    public void ProcessCSV(string text)
    {
        _dict.Clear();
        var rows = text.Split('\n').Select(row => row.Split(',')).ToArray();
        foreach (var name in rows[0])
            _dict[name] = [];

        foreach (var row in rows.Skip(1))
            foreach (var (name, cell) in rows[0].Zip(row))
                if (cell.Length > 0)
                    _dict[name].Add(cell);
    }

    /// <summary>The words of a column; none when there is no such column.</summary>
    public List<string> d2(string _key) => _dict.GetValueOrDefault(_key) ?? [];
}
