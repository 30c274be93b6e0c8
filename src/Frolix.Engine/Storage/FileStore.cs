using System.Text;

namespace Frolix.Engine;

/// <summary>
/// The app's own data folder. A file is always complete or missing, even if the process ends while it is written.
/// Names may contain folders ("pictures/a.png").
/// A name that leads out of the folder, or that some systems don't support, throws an exception.
/// If a file can't be written, for example on a full disk, the method returns false and sets <see cref="HasFailed"/>.
/// </summary>
public sealed class FileStore
{
    const string UnfinishedExtension = ".unfinished";
    readonly Lock gate = new();

    /// <param name="folder">The folder is created if it doesn't exist.</param>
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

    /// <summary>Whether a file couldn't be written since the start.</summary>
    public bool HasFailed { get; private set; }

    /// <summary>The full path of a file.</summary>
    /// <exception cref="ArgumentException">The name isn't valid.</exception>
    public string PathOf(string name) =>
        IsValid(name) ? Path.Combine(Folder, name) : throw new ArgumentException($"\"{name}\" can't name a file.", nameof(name));

    /// <summary>Whether a file can have this name. Check names that come from outside first.</summary>
    public static bool IsValid(string name)
    {
        // Loops instead of LINQ, which takes 6 ms to compile for characters at every start.
        foreach (var part in name.Split('/'))
            if (!IsValidPart(part))
                return false;
        return name.Length <= 400 && !name.EndsWith(UnfinishedExtension, StringComparison.Ordinal);
    }

    public bool Exists(string name) => File.Exists(PathOf(name));

    /// <summary>The bytes of a file. Null if it doesn't exist or can't be read.</summary>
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

    /// <summary>The bytes of a file. Null if it doesn't exist. Throws an exception if it can't be read.</summary>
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

    /// <summary>The text of a file in UTF-8. Null if it doesn't exist or can't be read.</summary>
    public string? ReadText(string name) => ReadBytes(name) is { } bytes ? Decode(bytes) : null;

    public bool WriteText(string name, string text) => WriteBytes(name, Encoding.UTF8.GetBytes(text));

    /// <summary>Reads UTF-8 with or without a byte order mark.</summary>
    internal static string Decode(ReadOnlySpan<byte> bytes) =>
        Encoding.UTF8.GetString(bytes.StartsWith(Encoding.UTF8.Preamble) ? bytes[3..] : bytes);

    /// <summary>
    /// Replaces a file.
    /// The new file is on the disk when the method returns. False if that isn't possible. The old file is then kept.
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
                // An incomplete file would take up space on a full disk.
                Remove(temporaryPath);
                return ReportError($"{name} can't be written", e);
            }
        }
    }

    /// <summary>
    /// Renames a file. Another file that already has the new name is replaced.
    /// False if the file doesn't exist or can't be renamed.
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

    /// <summary>Deletes a file if it exists.</summary>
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
            // Another program may have the file open. Other files can still be written, so HasFailed isn't set.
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
