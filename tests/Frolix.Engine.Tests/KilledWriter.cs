using System.Globalization;

namespace Frolix.Engine.Tests;

/// <summary>
/// A test starts this as a separate process and kills it.
/// It writes settings and records without pause, and prints each number that is safe on the disk.
/// </summary>
static class KilledWriter
{
    static void Main(string[] arguments)
    {
        var files = new FileStore(arguments[0]);
        using var store = new PreferenceStore(files);
        for (var number = store.GetInt("number") + 1; ; number++)
        {
            files.WriteText("record.txt", new string('y', 100_000) + ".");
            store.SetString("text", new string('x', 5000) + number.ToString(CultureInfo.InvariantCulture));
            store.SetInt("number", number);
            store.Flush();
            Console.WriteLine(number);
        }
    }
}
