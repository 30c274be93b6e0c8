using Frolix.Wire;

namespace Frolix.Server.Tests;

public sealed class LogFileTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("frolix-log-").FullName;

    string FilePath => Path.Combine(folder, "profile", "log.txt");

    public void Dispose() => Directory.Delete(folder, recursive: true);

    string Write(params string[] entries)
    {
        using (var log = new LogFile(new ManualTime()))
        {
            // The first entries come before the program knows its folder.
            log.Add(entries[0]);
            log.Open(FilePath, "Frolix");
            foreach (var entry in entries[1..])
                log.Add(entry);
        }
        return File.ReadAllText(FilePath);
    }

    [Fact]
    public void The_log_masks_players_and_rooms_and_nothing_else()
    {
        var home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);
        var text = Write(
            $"error: {home}/a.txt can't be read (0x80070020)\n   at Some.Method() in {home}/Some.cs:line 1234",
            "error: room: friends-1, 48151 and code481516, UID: 0f8fad5b-d9cb-469f-a165-70867728950e",
            "warning: http://localhost:5005/query/48151?name=Anna%20B&word=cat: refused",
            "error: The given key 'Anna O'Neill' was not present in the dictionary. 127.0.0.1:5005",
            "error: An item with the same key has already been added. Key: Anna B",
            "Listening on port 50050",
            $"error: {new string('x', 15_972)} {Guid.NewGuid()}");

        Assert.StartsWith($"Frolix {ProgramVersion.WithCommit}, ", text);
        Assert.Equal(
            """
            1970-01-01 00:00:00.000Z error: ~/a.txt can't be read (0x80070020)
               at Some.Method() in ~/Some.cs:line 1234
            1970-01-01 00:00:00.000Z error: room: …, … and code…, UID: …
            1970-01-01 00:00:00.000Z warning: http://localhost:5005/query/…?… refused
            1970-01-01 00:00:00.000Z error: The given key '…' was not present in the dictionary. 127.0.0.1:5005
            1970-01-01 00:00:00.000Z error: An item with the same key has already been added. Key: …
            1970-01-01 00:00:00.000Z Listening on port 50050

            """ + $"1970-01-01 00:00:00.000Z error: {new string('x', 15_972)} …\n",
            text[(text.IndexOf('\n') + 1)..]);
    }

    [Fact]
    public void Repeated_entries_are_counted_and_the_file_stays_small()
    {
        var repeated = Enumerable.Range(0, 5000).Select(i => $"error: Part {i % 2} failed\n  at Here\n{new string('x', 1000)}");
        var text = Write([.. repeated, "error: Part 3 failed\n  at Another.Place"]);
        Assert.Equal(1, text.Split("error: Part 0 failed\n").Length - 1);
        Assert.Contains("1000 times: error: Part", text);
        Assert.Contains("5000 times in all: error: Part 1 failed\n  at Here\n", text);
        Assert.Contains("error: Part 3 failed\n  at Another.Place\n", text);

        var different = Enumerable.Range(0, 2000).Select(i => $"error: {new string((char)('a' + i % 26), 1 + i / 26)} failed\n{new string('x', 1000)}");
        Assert.EndsWith("The log is full.\n", Write([.. different]));
        Assert.True(new FileInfo(FilePath).Length <= LogFile.MaxSize);
    }

    [Fact]
    public void The_files_of_the_last_three_starts_remain()
    {
        foreach (var start in (string[])["first", "second", "third", "fourth"])
            Write($"error: {start}");
        string[] expected = ["log.txt: fourth", "log-1.txt: third", "log-2.txt: second"];
        var files = Directory.GetFiles(Path.GetDirectoryName(FilePath)!);
        Assert.Equal(
            expected.Order(),
            files.Select(file => $"{Path.GetFileName(file)}: {File.ReadAllText(file).TrimEnd().Split(' ')[^1]}").Order());
    }

    [Fact]
    public void A_folder_that_cannot_be_written_changes_nothing()
    {
        File.WriteAllText(Path.Combine(folder, "file"), "");
        using var log = new LogFile(new ManualTime());
        log.Open(Path.Combine(folder, "file", "log.txt"), "Frolix");
        log.Add("error: lost");
        log.Flush();
    }
}
