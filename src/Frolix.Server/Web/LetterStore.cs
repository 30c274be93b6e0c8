using System.Globalization;

namespace Frolix.Server.Web;

/// <summary>
/// What players write to the makers, and the app's own problem reports: a text file each in one folder.
/// The oldest make room for new ones.
/// </summary>
sealed class LetterStore(string folder)
{
    const int MaxLength = 200_000;
    const int MaxLetters = 1000;

    /// <summary>False when it could not be stored.</summary>
    public async Task<bool> SaveAsync(DateTimeOffset arrived, string letter)
    {
        // Nothing of a letter gets into its name.
        var name = $"{arrived.ToString("yyyy-MM-dd HH.mm.ss.fff", CultureInfo.InvariantCulture)} {Guid.NewGuid().ToString("n")[..8]}.txt";
        try
        {
            Directory.CreateDirectory(folder);
            var kept = letter.Length > MaxLength ? letter[..MaxLength] : letter;
            await File.WriteAllTextAsync(Path.Combine(folder, name), kept).ConfigureAwait(false);
            foreach (var old in Directory.GetFiles(folder, "*.txt").OrderDescending(StringComparer.Ordinal).Skip(MaxLetters))
                File.Delete(old);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }
}
