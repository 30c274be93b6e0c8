using System.Buffers;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Frolix.Engine;

/// <summary>
/// String, integer and float values by key, in one file. A value read as another kind than it was stored yields the
/// fallback, but whole numbers read as floats. Changes are gathered for a moment and written by a worker; the file is
/// replaced whole, and the one before it is kept in case the newest can't be read.
/// </summary>
public sealed class PreferenceStore : IDisposable
{
    const string Current = "preferences.json", Previous = "preferences.previous.json", Damaged = "preferences.damaged.json";
    const int GatherMilliseconds = 100;

    readonly FileStore files;
    readonly Dictionary<string, object> values = new(StringComparer.Ordinal);
    readonly Lock valuesGate = new(), fileGate = new();
    readonly Timer timer;
    bool isChanged, isWriteDue;

    public PreferenceStore(FileStore files)
    {
        this.files = files;
        timer = new Timer(_ => Write());
        // The newest is also absent when the process ended between the two steps of a write.
        if (!Load(Current))
            Load(Previous);
    }

    public string GetString(string key, string fallback = "") => Get(key) as string ?? fallback;

    public int GetInt(string key, int fallback = 0) => Get(key) is int number ? number : fallback;

    public float GetFloat(string key, float fallback = 0) => Get(key) switch { float number => number, int number => number, _ => fallback };

    public void SetString(string key, string value) => Set(key, value);

    public void SetInt(string key, int value) => Set(key, value);

    public void SetFloat(string key, float value) => Set(key, float.IsFinite(value) ? value : throw new ArgumentOutOfRangeException(nameof(value)));

    public bool Has(string key) => Get(key) != null;

    public void Delete(string key)
    {
        lock (valuesGate)
            if (values.Remove(key))
                Changed();
    }

    public void DeleteAll()
    {
        lock (valuesGate)
        {
            values.Clear();
            Changed();
        }
    }

    /// <summary>Returns once every change so far is on the disk.</summary>
    public void Flush() => Write();

    public void Dispose()
    {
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
            Changed();
        }
    }

    void Changed()
    {
        isChanged = true;
        if (isWriteDue)
            return;
        isWriteDue = true;
        timer.Change(GatherMilliseconds, Timeout.Infinite);
    }

    /// <summary>The copy is taken inside the file's lock, so that a slow write can't put an older state over a newer one.</summary>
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
            try
            {
                var bytes = Encode(copy);
                files.Rename(Current, Previous);
                files.WriteBytes(Current, bytes);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                lock (valuesGate)
                    isChanged = true;
                Log.Error($"The settings can't be written: {e.Message}");
            }
        }
    }

    static ReadOnlySpan<byte> Encode(KeyValuePair<string, object>[] entries)
    {
        var buffer = new ArrayBufferWriter<byte>(1 << 16);
        using var json = new Utf8JsonWriter(buffer, new JsonWriterOptions { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping, Indented = true, NewLine = "\n" });
        json.WriteStartObject();
        foreach (var (key, value) in entries)
        {
            // Through bytes, since the writer refuses text that was cut within a character.
            json.WritePropertyName(Encoding.UTF8.GetBytes(key));
            if (value is string text)
                json.WriteStringValue(Encoding.UTF8.GetBytes(text));
            else if (value is int whole)
                json.WriteNumberValue(whole);
            else
                json.WriteNumberValue((float)value);
        }
        json.WriteEndObject();
        json.Flush();
        return buffer.WrittenSpan;
    }

    bool Load(string name)
    {
        try
        {
            if (files.ReadBytes(name) is not { } bytes)
                return false;
            Decode(bytes);
            return true;
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException or IOException or UnauthorizedAccessException)
        {
            Log.Error($"{name} can't be read and is kept as {Damaged}: {e.Message}");
            values.Clear();
            files.Rename(name, Damaged);
            return false;
        }
    }

    void Decode(ReadOnlySpan<byte> bytes)
    {
        var json = new Utf8JsonReader(bytes);
        json.Read();
        if (json.TokenType != JsonTokenType.StartObject)
            throw new JsonException("It holds no settings.");
        while (json.Read() && json.TokenType == JsonTokenType.PropertyName)
        {
            var key = json.GetString()!;
            json.Read();
            if (json.TokenType == JsonTokenType.String)
                values[key] = json.GetString()!;
            else if (json.TokenType != JsonTokenType.Number)
                throw new JsonException($"\"{key}\" has no value.");
            else
                values[key] = json.TryGetInt32(out var whole) ? (object)whole : json.GetSingle();
        }
    }
}
