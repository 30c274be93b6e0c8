using System.Diagnostics;
using System.Globalization;
using Frolix;
using Frolix.Devtools;
using Frolix.Engine;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Wire;

// Without options, the app prints nothing, so it stays out of the console.
// There, Ctrl+C for another program would also close the game.
if (args.Length > 0)
    ParentConsole.Attach();
CommandLine commandLine;
try
{
    commandLine = CommandLine.Parse(args);
}
catch (FormatException e)
{
    Console.Error.WriteLine(e.Message);
    return 2;
}

if (commandLine.PrintsHelp)
{
    Console.WriteLine(CommandLine.Help);
    return 0;
}
if (commandLine.PrintsVersion)
{
    Console.WriteLine($"Frolix {ProgramVersion.WithCommit}");
    return 0;
}
if (commandLine.ListsSamples)
{
    foreach (var sample in Sample.All)
        Console.WriteLine(sample.Name);
    return 0;
}
if (commandLine.ListsUnusedPictures)
{
    WidgetTree.WriteUnused(Console.Out);
    return 0;
}
if (commandLine.ListsPictureUse)
{
    PictureUse.Write(Console.Out);
    return 0;
}
if (commandLine.SampleName != null && Sample.Find(commandLine.SampleName) == null)
{
    Console.Error.WriteLine($"No sample is called {commandLine.SampleName}; --screens lists them.");
    return 2;
}

var options = new StartOptions
{
    Sample = commandLine.SampleName,
    Language = commandLine.Language,
    Region = commandLine.Region,
    LoadingScreenDelay = commandLine.SampleName == null ? .3 : double.PositiveInfinity,
};
if (commandLine.PictureFile != null || commandLine.PrintsTree)
{
    var (pictureWidth, pictureHeight) = commandLine.Size ?? (1920, 1080);
    using var stage = new Stage(new App(), options, pictureWidth, pictureHeight);
    stage.Run(commandLine.SampleTime);
    if (commandLine.ShowsTouchMarks)
    {
        using (stage.Platform.Enter())
            stage.Scene.Root.Add(new TouchMarks());
    }
    if (commandLine.PictureFile != null)
        stage.SavePicture(commandLine.PictureFile);
    if (commandLine.PrintsTree)
    {
        using (stage.Platform.Enter())
            WidgetTree.Write(stage.Scene.Root, Console.Out, commandLine.IncludesHidden);
    }
    return 0;
}

var profilesFolder = Path.Combine(
    Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
    "Frolix");
if (commandLine is { Link: { } invitation, Profile: null, SampleName: null }
    && InvitationLinks.TrySendToOpenWindow(profilesFolder, invitation))
{
    return 0;
}
// Samples have invented players and settings, which must not reach the user's profile.
using var profile = commandLine is { SampleName: not null, Profile: null }
    ? ProfileFolder.CreateTemporary()
    : ProfileFolder.Claim(profilesFolder, commandLine.Profile);
if (profile == null)
{
    Console.Error.WriteLine($"Profile {commandLine.Profile} is open in another window.");
    return 1;
}

var clock = new SystemClock();
using var log = new LogFile(clock);
log.Open(Path.Combine(profile.Path, "log.txt"), "Frolix");
Log.Written += log.Add;
using var computerLog = new ComputerLog(clock, log.Add);
TaskScheduler.UnobservedTaskException += (_, e) => log.Add($"Unobserved: {e.Exception.InnerException}");
AppDomain.CurrentDomain.UnhandledException += (_, e) =>
{
    log.Add($"Unhandled: {e.ExceptionObject}");
    log.Flush();
};

InvitationLinks.DiscardOldLink(profile);
using var platform = new Platform(clock, profile.Path, new SdlSoundOutput());
using var running = platform.Enter();
LocalServer.Enable(platform, commandLine.Port);

var (width, height) = commandLine.Size ?? (1280, 720);
if (commandLine.SampleName == null)
    TitlePrerenderer.Begin(width, height);
AppWindow window;
try
{
    window = new AppWindow(platform, new WindowOptions("Frolix", width, height, OpenGl: commandLine.OpenGl, Icon: "ui/app-icon"));
}
catch (InvalidOperationException e)
{
    Log.Error(e.Message);
    return 1;
}

using (window)
{
    EndSignals.Handle(window.Close);
    new App().Start(options);
    // Reopening a sample deletes all settings, which is only right in a temporary profile.
    if (commandLine is { SampleName: not null, Profile: null })
        CodeUpdates.ReopenSample(platform, options);
    // While the app is loading, the window closes without a question.
    window.ConfirmClosing = () => user.menu?.ConfirmClosing(window.Close) != false;
    if (commandLine.Link != null)
        user.links.ReceiveLink(commandLine.Link);
    if (commandLine.SampleName == null)
    {
        platform.Scene.Root.Add(new InvitationLinks());
#if !DEBUG
        // Builds of dotnet run may be deleted soon, so only published apps are registered.
        InvitationLinks.Register();
#endif
    }

    if (commandLine.ShowsFrameStats)
        platform.Scene.Root.Add(new FrameStats(window));
    if (commandLine.MeasuringTime is { } seconds)
        Measure(window, seconds);

    window.Run();
    if (user.menu != null)
        MenuController.LeaveAllRooms();
}

// Waits at the very end. If the user restarts the app meanwhile, the profile is already free.
AppDomain.CurrentDomain.ProcessExit += (_, _) => SocketConnection.WaitUntilAllClosed(TimeSpan.FromSeconds(1));
return 0;

static void Measure(AppWindow window, double seconds)
{
    List<double> frameTimes = [];
    using var process = Process.GetCurrentProcess();
    var startedAt = process.StartTime.ToUniversalTime();
    var processorTime = TimeSpan.Zero;
    window.FirstFrameShown = () =>
    {
        Print("first_frame", (Clocks.UtcNow - startedAt).TotalMilliseconds, "ms");
        // The first seconds aren't measured, because the app still creates pictures and compiles code.
        PrintFrameTimes().Forget();
    };
    window.Drawn += frameTimes.Add;

    async Task PrintFrameTimes()
    {
        await Clocks.Delay(3);
        frameTimes.Clear();
        process.Refresh();
        processorTime = process.TotalProcessorTime;
        await Clocks.Delay(seconds);
        process.Refresh();
        Print("processor", (process.TotalProcessorTime - processorTime).TotalSeconds / seconds * 100, "%");
        Print("frames_drawn", frameTimes.Count, "frames");
        if (frameTimes.Count > 0)
        {
            frameTimes.Sort();
            Print("frame_median", frameTimes[frameTimes.Count / 2] * 1000, "ms");
            Print("frame_99th", frameTimes[frameTimes.Count * 99 / 100] * 1000, "ms");
        }
        window.Close();
    }
}

static void Print(string name, double value, string unit) =>
    Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{name} {value:0.##} {unit}"));
