using System.Text;

namespace Frolix.Wire;

/// <summary>
/// Splits a table that a spreadsheet has exported into rows of cells. A quoted cell can contain commas,
/// doubled quotes and line breaks. The two characters "\n" mean a line break in every cell.
/// </summary>
public static class CsvReader
{
    public static IEnumerable<List<string>> Rows(string text)
    {
        for (var position = 0; ;)
        {
            // Skips the end of the previous line, and empty lines.
            while (position < text.Length && text[position] < ' ')
                position++;
            if (position == text.Length)
                yield break;
            yield return Row(text, ref position);
        }
    }

    static List<string> Row(string text, ref int position)
    {
        List<string> row = [];
        var cell = new StringBuilder();
        while (true)
        {
            var isQuoted = position < text.Length && text[position] == '"';
            if (isQuoted)
                ReadQuoted(text, ref position, cell);
            for (; position < text.Length && text[position] is not (',' or '\r' or '\n'); position++)
                cell.Append(text[position]);

            var isLast = position == text.Length || text[position] != ',';
            // A comma at the end of a line doesn't start another cell.
            if (!isLast || isQuoted || cell.Length > 0)
                row.Add(cell.Replace("\\n", "\n").ToString());
            if (isLast)
                return row;
            cell.Clear();
            position++;
        }
    }

    static void ReadQuoted(string text, ref int position, StringBuilder cell)
    {
        for (position++; position < text.Length; position++)
        {
            if (text[position] == '"')
            {
                position++;
                if (position == text.Length || text[position] != '"')
                    return;
            }
            cell.Append(text[position] == '\r' ? '\n' : text[position]);
        }
    }
}
