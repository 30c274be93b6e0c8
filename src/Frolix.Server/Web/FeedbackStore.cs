using System.Globalization;

namespace Frolix.Server.Web;

/// <summary>
/// Stores players' feedback and the app's problem reports, each in a text file.
/// If there are too many, the oldest are deleted.
/// </summary>
sealed class FeedbackStore(string folder)
{
    const int MaxLength = 200_000;
    const int MaxFiles = 1000;

    /// <summary>False if the text can't be stored.</summary>
    public async Task<bool> SaveAsync(DateTimeOffset arrived, string text)
    {
        // The file's name contains nothing that a client has sent.
        var name = $"{arrived.ToString("yyyy-MM-dd HH.mm.ss.fff", CultureInfo.InvariantCulture)} {Guid.NewGuid().ToString("n")[..8]}.txt";
        try
        {
            Directory.CreateDirectory(folder);
            var shortened = text.Length > MaxLength ? text[..MaxLength] : text;
            await File.WriteAllTextAsync(Path.Combine(folder, name), shortened).ConfigureAwait(false);
            foreach (var old in Directory.GetFiles(folder, "*.txt").OrderDescending(StringComparer.Ordinal).Skip(MaxFiles))
                File.Delete(old);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }
}
