using Frolix.Engine;

namespace Frolix.Devtools.Lists;

/// <summary>Downloads a sheet of words, saves it with the app's lists, and shows single columns.</summary>
/// <param name="server">The server of the spreadsheets.</param>
/// <param name="folder">The folder in which lists are saved.</param>
sealed class CSVTest(string server, string folder)
{
    /// <summary>The words of each column, by the column's name.</summary>
    public Dictionary<string, List<string>> _dict { get; } = [];

    /// <param name="assetName">The file's name without its extension. If empty, the list isn't saved.</param>
    /// <returns>The error. Null if the download has succeeded.</returns>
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

    /// <summary>
    /// Splits the text at every comma, even between quotes.
    /// Cells without a column are dropped, and columns with the same name are merged.
    /// </summary>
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

    /// <summary>The words of a column. Empty if the column doesn't exist.</summary>
    public List<string> d2(string _key) => _dict.GetValueOrDefault(_key) ?? [];
}
