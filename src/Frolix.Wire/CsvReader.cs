using System.Text;

namespace Frolix.Wire;

/// <summary>
/// Splits a table, as a spreadsheet exports it, into rows of cells.
/// A quoted cell may hold commas, doubled quotes and line breaks; "\n" written out stands for a line break everywhere.
/// </summary>
public static class CsvReader
{
    public static IEnumerable<List<string>> Rows(string text)
    {
        for (var at = 0; ;)
        {
            // Also passes over empty lines.
            while (at < text.Length && text[at] < ' ')
                at++;
            if (at == text.Length)
                yield break;
            yield return Row(text, ref at);
        }
    }

    static List<string> Row(string text, ref int at)
    {
        List<string> row = [];
        var cell = new StringBuilder();
        while (true)
        {
            var isQuoted = at < text.Length && text[at] == '"';
            if (isQuoted)
                ReadQuoted(text, ref at, cell);
            for (; at < text.Length && text[at] is not (',' or '\r' or '\n'); at++)
                cell.Append(text[at]);

            var isLast = at == text.Length || text[at] != ',';
            // What follows a comma at the end of a line is no cell.
            if (!isLast || isQuoted || cell.Length > 0)
                row.Add(cell.Replace("\\n", "\n").ToString());
            if (isLast)
                return row;
            cell.Clear();
            at++;
        }
    }

    static void ReadQuoted(string text, ref int at, StringBuilder cell)
    {
        for (at++; at < text.Length; at++)
        {
            if (text[at] == '"')
            {
                at++;
                if (at == text.Length || text[at] != '"')
                    return;
            }
            cell.Append(text[at] == '\r' ? '\n' : text[at]);
        }
    }
}
