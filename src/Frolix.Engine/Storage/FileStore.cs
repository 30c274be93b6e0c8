using System.Text;

namespace Frolix.Engine;

/// <summary>
/// The app's private data folder. A written file is whole or not there at all, whenever the process ends.
/// Names may hold folders ("pictures/a.png"); a name that could reach outside, or that some system can't store, is refused.
/// A disk that is full or may not be written throws nothing: the answers say so, and <see cref="HasFailed"/>.
/// </summary>
public sealed class FileStore
{
    const string UnfinishedExtension = ".unfinished";
    readonly Lock gate = new();

    /// <param name="folder">Made when absent.</param>
    public FileStore(string folder)
    {
        Folder = Path.GetFullPath(folder);
        try
        {
            Directory.CreateDirectory(Folder);
        }
        catch (Exception e) when (IsStorageError(e))
        {
            ReportError("The folder can't be made", e);
        }
    }

    public string Folder { get; }

    /// <summary>Something could not be stored since the start.</summary>
    public bool HasFailed { get; private set; }

    /// <summary>Where this file lies.</summary>
    /// <exception cref="ArgumentException">The name can't be used.</exception>
    public string PathOf(string name) =>
        IsValid(name) ? Path.Combine(Folder, name) : throw new ArgumentException($"\"{name}\" can't name a file.", nameof(name));

    /// <summary>Whether a name can be used here; ask before using one that came from outside.</summary>
    public static bool IsValid(string name)
    {
        // Plain loops: queries over characters take 6 ms to compile, at every start.
        foreach (var part in name.Split('/'))
            if (!IsValidPart(part))
                return false;
        return name.Length <= 400 && !name.EndsWith(UnfinishedExtension, StringComparison.Ordinal);
    }

    public bool Exists(string name) => File.Exists(PathOf(name));

    /// <summary>The file's bytes; null when it does not exist or can't be read.</summary>
    public byte[]? ReadBytes(string name)
    {
        try
        {
            return ReadBytesOrThrow(name);
        }
        catch (Exception e) when (IsStorageError(e))
        {
            Log.Error($"{name} can't be read: {e.Message}");
            return null;
        }
    }

    /// <summary>Throws when the file is there but can't be read.</summary>
    internal byte[]? ReadBytesOrThrow(string name)
    {
        var path = PathOf(name);
        try
        {
            return File.Exists(path) ? File.ReadAllBytes(path) : null;
        }
        catch (FileNotFoundException)
        {
            return null;
        }
    }

    /// <summary>The file's text (UTF-8); null when it does not exist or can't be read.</summary>
    public string? ReadText(string name) => ReadBytes(name) is { } bytes ? Decode(bytes) : null;

    public bool WriteText(string name, string text) => WriteBytes(name, Encoding.UTF8.GetBytes(text));

    /// <summary>UTF-8 as others write it: perhaps with a mark before the text.</summary>
    internal static string Decode(ReadOnlySpan<byte> bytes) =>
        Encoding.UTF8.GetString(bytes.StartsWith(Encoding.UTF8.Preamble) ? bytes[3..] : bytes);

    /// <summary>
    /// Replaces the file; it is on the disk when the call returns.
    /// False when that was not possible: then the old one is still there.
    /// </summary>
    public bool WriteBytes(string name, ReadOnlySpan<byte> bytes)
    {
        var path = PathOf(name);
        var temporaryPath = path + UnfinishedExtension;
        lock (gate)
        {
            try
            {
                Directory.CreateDirectory(Path.GetDirectoryName(path)!);
                using (var file = new FileStream(temporaryPath, FileMode.Create, FileAccess.Write, FileShare.None, bufferSize: 0))
                {
                    file.Write(bytes);
                    file.Flush(flushToDisk: true);
                }
                File.Move(temporaryPath, path, overwrite: true);
                return true;
            }
            catch (Exception e) when (IsStorageError(e))
            {
                // Half a file would take the room that is missing.
                Remove(temporaryPath);
                return ReportError($"{name} can't be written", e);
            }
        }
    }

    /// <summary>
    /// Gives a file another name, in place of one that had it.
    /// False when there is no such file, or when that was not possible.
    /// </summary>
    public bool Rename(string name, string newName)
    {
        lock (gate)
        {
            if (!Exists(name))
                return false;
            try
            {
                File.Move(PathOf(name), PathOf(newName), overwrite: true);
                return true;
            }
            catch (Exception e) when (IsStorageError(e))
            {
                return ReportError($"{name} can't be renamed", e);
            }
        }
    }

    /// <summary>Deletes the file; one that does not exist is no error.</summary>
    public void Delete(string name)
    {
        var path = PathOf(name);
        lock (gate)
            Remove(path);
    }

    void Remove(string path)
    {
        try
        {
            if (File.Exists(path))
                File.Delete(path);
        }
        catch (Exception e) when (IsStorageError(e))
        {
            // It may be open in another program, which says nothing about what can be written.
            Log.Warning($"{path} can't be deleted: {e.Message}");
        }
    }

    /// <summary>The names of all files that begin with the prefix, sorted.</summary>
    public IReadOnlyList<string> List(string prefix = "")
    {
        if (!Directory.Exists(Folder))
            return [];
        return
        [
            .. Directory.EnumerateFiles(Folder, "*", SearchOption.AllDirectories)
                .Select(path => Path.GetRelativePath(Folder, path).Replace('\\', '/'))
                .Where(name =>
                    name.StartsWith(prefix, StringComparison.Ordinal)
                    && !name.EndsWith(UnfinishedExtension, StringComparison.Ordinal))
                .Order(StringComparer.Ordinal),
        ];
    }

    bool ReportError(string problem, Exception e)
    {
        Log.Error($"{problem}: {e.Message}");
        HasFailed = true;
        return false;
    }

    static bool IsStorageError(Exception e) => e is IOException or UnauthorizedAccessException;

    static bool IsValidPart(string part)
    {
        foreach (var c in part)
            if (char.IsControl(c) || c is '\\' or ':' or '*' or '?' or '"' or '<' or '>' or '|')
                return false;
        return part.Length is > 0 and <= 120 && part[^1] is not ('.' or ' ') && part[0] != ' ';
    }
}
