using Frolix.Wire;

namespace Frolix.Server.Tests;

public sealed class LogFileTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("frolix-log-").FullName;

    string FilePath => Path.Combine(folder, "profile", "log.txt");

    public void Dispose() => Directory.Delete(folder, recursive: true);

    const string Ended = "1970-01-01 00:00:00.000Z The program has ended normally.\n";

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
            "Listening on port 50050, not at party.example.org:50051, http://party:50052, [::1]:50053 or 192.168.1.5:50054",
            $"error: {new string('x', 15_972)} {Guid.NewGuid()}");

        Assert.StartsWith($"1970-01-01 00:00:00.000Z Frolix {ProgramVersion.WithCommit}, ", text);
        Assert.Equal(
            """
            1970-01-01 00:00:00.000Z error: ~/a.txt can't be read (0x80070020)
               at Some.Method() in ~/Some.cs:line 1234
            1970-01-01 00:00:00.000Z error: room: …, … and code…, UID: …
            1970-01-01 00:00:00.000Z warning: http://localhost:5005/query/…?… refused
            1970-01-01 00:00:00.000Z error: The given key '…' was not present in the dictionary. 127.0.0.1:5005
            1970-01-01 00:00:00.000Z error: An item with the same key has already been added. Key: …
            1970-01-01 00:00:00.000Z Listening on port 50050, not at party.example.org:50051, http://party:50052, [::1]:50053 or 192.168.1.5:50054

            """ + $"1970-01-01 00:00:00.000Z error: {new string('x', 15_972)} …\n{Ended}",
            text[(text.IndexOf('\n') + 1)..]);
    }

    [Fact]
    public void Repeated_entries_keep_their_times_and_the_file_stays_small()
    {
        var time = new ManualTime();
        using (var log = new LogFile(time))
        {
            log.Open(FilePath, "Frolix");
            for (var i = 1; i <= 20; i++)
            {
                log.Add($"warning: Lost the connection after {i} s");
                time.Advance(TimeSpan.FromSeconds(31));
            }
            // A widget fails in each frame. The method that throws the exception changes when .NET optimises the code.
            for (var i = 0; i < 6000; i++)
            {
                log.Add($"error: Dice failed\n  at Method{(char)('A' + i % 5)}()\n  at Dice.Step()");
                time.Advance(TimeSpan.FromSeconds(.01));
            }
        }
        var text = File.ReadAllText(FilePath);
        Assert.All(Enumerable.Range(1, 20), i => Assert.Contains($" warning: Lost the connection after {i} s\n", text));
        Assert.Contains("00:00:31.000Z warning: Lost the connection after 2 s\n", text);
        Assert.InRange(text.Split("error: Dice failed\n").Length - 1, 10, 20);
        Assert.Equal(3, text.Split("at Dice.Step()").Length - 1);
        Assert.Matches(@"00:11:\d\d.\d{3}Z \(\d{3,} times since 00:1\d:\d\d\) error: Dice failed\n", text);

        var different = Enumerable.Range(0, 2000).Select(i => $"error: {new string((char)('a' + i % 26), 1 + i / 26)} failed\n{new string('x', 1000)}");
        Assert.EndsWith($"The log is full.\n{Ended}", Write([.. different]));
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
            files.Select(file => $"{Path.GetFileName(file)}: {File.ReadAllLines(file)[^2].Split(' ')[^1]}").Order());
    }

    [Fact]
    public void The_empty_file_of_a_start_on_a_full_disk_replaces_no_older_log()
    {
        Write("error: first");
        var previousPath = Path.ChangeExtension(FilePath, null) + "-1.txt";
        File.Move(FilePath, previousPath);
        File.WriteAllText(FilePath, "");
        Write("error: second");
        Assert.Contains("error: first", File.ReadAllText(previousPath));
    }

    [Fact]
    public void The_log_says_if_the_program_did_not_end_normally()
    {
        Assert.DoesNotContain("end normally", Write("error: first"));
        Assert.DoesNotContain("end normally", Write("error: second"));
        using (var killed = new FileStream(FilePath, FileMode.Open))
            killed.SetLength(killed.Length - Ended.Length);
        Assert.Contains("Frolix didn't end normally last time", Write("error: third"));
        Assert.DoesNotContain("end normally", Write("error: fourth"));
    }

    [Fact]
    public void The_log_distinguishes_sleep_from_a_changed_clock()
    {
        var time = new ManualTime();
        List<string> entries = [];
        using var log = new ComputerLog(time, entries.Add);
        log.Check(); // logs the home network
        Assert.Equal("This program didn't run for 60 s", FirstEntryAfter(() => time.Advance(TimeSpan.FromSeconds(65))));
        Assert.Equal("The computer's clock was set back by 2700 s.", FirstEntryAfter(() => time.Correction = TimeSpan.FromMinutes(-45)));
        Assert.Null(FirstEntryAfter(() => time.Advance(TimeSpan.FromSeconds(1))));

        string? FirstEntryAfter(Action change)
        {
            entries.Clear();
            change();
            log.Check();
            return entries.SingleOrDefault()?.Split(':')[0];
        }
    }

    [Fact]
    public void Entries_wait_until_the_file_can_be_written()
    {
        var blocked = Path.GetDirectoryName(FilePath)!;
        File.WriteAllText(blocked, "");
        using (var log = new LogFile(new ManualTime()))
        {
            log.Open(FilePath, "Frolix");
            log.Add("error: early");
            log.Flush();
            File.Delete(blocked);
            log.Add("error: late");
        }
        Assert.Equal(4, File.ReadAllLines(FilePath).Length);
    }
}
