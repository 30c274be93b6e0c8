using System.Globalization;
using System.Text;

namespace Frolix.Engine;

/// <summary>
/// Strings, integers and floats by key, in one file. If a value has another type than requested,
/// the fallback is returned, but an integer can be read as a float. Changes are collected for a moment
/// and then written by a worker thread. The previous file is kept in case the newest can't be read.
/// </summary>
public sealed class PreferenceStore : IDisposable
{
    const string
        CurrentFile = "preferences.txt",
        PreviousFile = "preferences.previous.txt";
    const string EndMark = "end\n";
    const int WriteDelayMilliseconds = 100;

    readonly FileStore files;
    readonly Dictionary<string, object> values = new(StringComparer.Ordinal);
    readonly Lock valuesGate = new(), fileGate = new();
    readonly Timer timer;
    bool isChanged, isWriteDue, isClosed;

    public PreferenceStore(FileStore files)
    {
        this.files = files;
        timer = new Timer(_ => Write());
        // The newest file is also missing if the process ended between the two steps of a write.
        if (!TryLoad(CurrentFile))
            TryLoad(PreviousFile);
    }

    public string GetString(string key, string fallback = "") => Get(key) as string ?? fallback;

    public int GetInt(string key, int fallback = 0) => Get(key) is int number ? number : fallback;

    public float GetFloat(string key, float fallback = 0) => Get(key) switch
    {
        float number => number,
        int number => number,
        _ => fallback,
    };

    public void SetString(string key, string value) => Set(key, value);

    public void SetInt(string key, int value) => Set(key, value);

    public void SetFloat(string key, float value) =>
        Set(key, float.IsFinite(value) ? value : throw new ArgumentOutOfRangeException(nameof(value)));

    public bool Has(string key) => Get(key) != null;

    public void Delete(string key)
    {
        lock (valuesGate)
            if (values.Remove(key))
                ScheduleWrite();
    }

    public void DeleteAll()
    {
        lock (valuesGate)
        {
            values.Clear();
            ScheduleWrite();
        }
    }

    /// <summary>Writes all changes to the disk before it returns.</summary>
    public void Flush() => Write();

    /// <summary>Writes the last changes. Later changes aren't saved, because the folder may be deleted by then.</summary>
    public void Dispose()
    {
        lock (valuesGate)
            isClosed = true;
        timer.Dispose();
        Write();
    }

    object? Get(string key)
    {
        lock (valuesGate)
            return values.GetValueOrDefault(key);
    }

    void Set(string key, object value)
    {
        lock (valuesGate)
        {
            if (values.TryGetValue(key, out var old) && old.Equals(value))
                return;
            values[key] = value;
            ScheduleWrite();
        }
    }

    void ScheduleWrite()
    {
        if (isClosed)
            return;
        isChanged = true;
        if (isWriteDue)
            return;
        isWriteDue = true;
        timer.Change(WriteDelayMilliseconds, Timeout.Infinite);
    }

    /// <summary>
    /// Writes the changes. The values are copied inside the file's lock,
    /// because a slow write could otherwise replace newer values by older ones.
    /// </summary>
    void Write()
    {
        lock (fileGate)
        {
            KeyValuePair<string, object>[] copy;
            lock (valuesGate)
            {
                isWriteDue = false;
                if (!isChanged)
                    return;
                isChanged = false;
                copy = [.. values];
            }

            var text = Encode(copy);
            files.Rename(CurrentFile, PreviousFile);
            if (files.WriteText(CurrentFile, text))
                return;
            lock (valuesGate)
                isChanged = true;
        }
    }

    /// <summary>
    /// Writes one entry per line: type, key, tab, value.
    /// This isn't JSON, because loading .NET's JSON reader takes longer than reading a thousand entries.
    /// </summary>
    static string Encode(KeyValuePair<string, object>[] entries)
    {
        var text = new StringBuilder(entries.Length * 32);
        foreach (var (key, value) in entries)
        {
            text.Append(value switch { string => 's', int => 'i', _ => 'f' });
            Escape(text, key);
            text.Append('\t');
            Escape(text, value as string ?? ((IFormattable)value).ToString(null, CultureInfo.InvariantCulture));
            text.Append('\n');
        }
        return text.Append(EndMark).ToString();
    }

    static void Escape(StringBuilder text, string value)
    {
        foreach (var c in value)
        {
            _ = c switch
            {
                '\\' => text.Append(@"\\"),
                '\n' => text.Append(@"\n"),
                '\t' => text.Append(@"\t"),
                _ => text.Append(c),
            };
        }
    }

    static string Unescape(ReadOnlySpan<char> value)
    {
        if (!value.Contains('\\'))
            return value.ToString();
        var text = new StringBuilder(value.Length);
        for (var i = 0; i < value.Length; i++)
        {
            if (value[i] == '\\' && i + 1 < value.Length)
                text.Append(value[++i] switch { 'n' => '\n', 't' => '\t', var c => c });
            else
                text.Append(value[i]);
        }
        return text.ToString();
    }

    bool TryLoad(string name)
    {
        byte[]? bytes = null;
        try
        {
            bytes = files.ReadBytesOrThrow(name);
            if (bytes == null)
                return false;
            Decode(FileStore.Decode(bytes));
            return true;
        }
        catch (Exception e) when (e is FormatException or OverflowException or IOException or UnauthorizedAccessException)
        {
            var damagedFile = Path.ChangeExtension(name, ".damaged.txt");
            var size = bytes == null ? "" : $" ({bytes.Length} bytes)";
            Log.Error($"{name}{size} can't be read and is kept as {damagedFile}: {e.Message}");
            values.Clear();
            files.Rename(name, damagedFile);
            return false;
        }
    }

    void Decode(ReadOnlySpan<char> text)
    {
        if (!text.EndsWith(EndMark, StringComparison.Ordinal))
            throw new FormatException("its end is missing");
        text = text[..^EndMark.Length];
        while (text.Length > 0)
        {
            int line = text.IndexOf('\n'), tab = text.IndexOf('\t');
            if (tab < 1 || tab > line)
                throw new FormatException("a line is damaged");
            var value = text[(tab + 1)..line];
            values[Unescape(text[1..tab])] = text[0] switch
            {
                's' => Unescape(value),
                'i' => int.Parse(value, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture),
                'f' => float.Parse(value, NumberStyles.Float, CultureInfo.InvariantCulture),
                _ => throw new FormatException("a line is damaged"),
            };
            text = text[(line + 1)..];
        }
    }
}
