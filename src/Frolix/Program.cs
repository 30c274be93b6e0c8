using System.Diagnostics;
using System.Globalization;
using Frolix;
using Frolix.Devtools;
using Frolix.Engine;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Wire;

CommandLine line;
try
{
    line = CommandLine.Parse(args);
}
catch (FormatException e)
{
    Console.Error.WriteLine(e.Message);
    return 2;
}

if (line.ListSamples)
{
    foreach (var sample in Sample.All)
        Console.WriteLine(sample.Name);
    return 0;
}
if (line.ListUnusedPictures)
{
    WidgetTree.WriteUnused(Console.Out);
    return 0;
}
if (line.ListPictureUse)
{
    PictureUse.Write(Console.Out);
    return 0;
}
if (line.SampleName != null && Sample.Find(line.SampleName) == null)
{
    Console.Error.WriteLine($"No sample is called {line.SampleName}; --screens lists them.");
    return 2;
}

var options = new StartOptions
{
    Sample = line.SampleName,
    Language = line.Language,
    Region = line.Region,
    LoadingScreenDelay = line.SampleName == null ? .3 : double.PositiveInfinity,
};
if (line.PictureFile != null || line.PrintTree)
{
    var (wide, tall) = line.Size ?? (1920, 1080);
    using var stage = new Stage(new App(), options, wide, tall);
    stage.Run(line.SampleTime);
    if (line.ShowTouchMarks)
    {
        using (stage.Platform.Enter())
            stage.Scene.Root.Add(new TouchMarks());
    }
    if (line.PictureFile != null)
        stage.SavePicture(line.PictureFile);
    if (line.PrintTree)
    {
        using (stage.Platform.Enter())
            WidgetTree.Write(stage.Scene.Root, Console.Out, line.IncludeHidden);
    }
    return 0;
}

var home = Path.Combine(
    Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
    "Frolix");
if (line is { Link: { } invitation, Profile: null, SampleName: null } && InvitationLinks.TrySendToOpenWindow(home, invitation))
    return 0;
// A sample shows invented players and settings: they never reach the player's own.
using var profile = line is { SampleName: not null, Profile: null }
    ? ProfileFolder.CreateTemporary()
    : ProfileFolder.Claim(home, line.Profile);
if (profile == null)
{
    Console.Error.WriteLine($"Profile {line.Profile} is open in another window.");
    return 1;
}

InvitationLinks.DiscardOldLink(profile);
using var platform = new Platform(TimeProvider.System, profile.Path, new SdlSoundOutput());
using var running = platform.Enter();
LocalServer.Enable(platform, line.Port);

var (width, height) = line.Size ?? (1280, 720);
if (line.SampleName == null)
    TitlePrerenderer.Begin(width, height);
AppWindow window;
try
{
    window = new AppWindow(platform, new WindowOptions("Frolix", width, height, OpenGl: line.OpenGl, Icon: "ui/app-icon"));
}
catch (InvalidOperationException e)
{
    Console.Error.WriteLine(e.Message);
    return 1;
}

using (window)
{
    new App().Start(options);
    // While the app is still loading there is nobody to ask.
    window.ConfirmClosing = () => user.menu?.ConfirmClosing(window.Close) != false;
    if (line.Link != null)
        user.links.ReceiveLink(line.Link);
    if (line.SampleName == null)
    {
        platform.Scene.Root.Add(new InvitationLinks());
#if !DEBUG
        // What dotnet run has built may be gone tomorrow; what is published stays.
        InvitationLinks.Register();
#endif
    }

    if (line.ShowFrameStats)
        platform.Scene.Root.Add(new FrameStats(window));
    if (line.MeasuringTime is { } seconds)
        Measure(window, seconds);

    window.Run();
    if (user.menu != null)
        MenuController.LeaveAllRooms();
}

// After all else is closed: whoever starts the app again meanwhile finds their profile free.
AppDomain.CurrentDomain.ProcessExit += (_, _) => SocketConnection.WaitUntilAllClosed(TimeSpan.FromSeconds(1));
return 0;

static void Measure(AppWindow window, double seconds)
{
    List<double> frames = [];
    using var self = Process.GetCurrentProcess();
    var begun = self.StartTime.ToUniversalTime();
    var processor = TimeSpan.Zero;
    window.FirstFrameShown = () =>
    {
        Print("first_frame", (Clocks.UtcNow - begun).TotalMilliseconds, "ms");
        // The first seconds belong to start-up: pictures are made then, and code is compiled.
        End().Forget();
    };
    window.Drawn += frames.Add;

    async Task End()
    {
        await Clocks.Delay(3);
        frames.Clear();
        self.Refresh();
        processor = self.TotalProcessorTime;
        await Clocks.Delay(seconds);
        self.Refresh();
        Print("processor", (self.TotalProcessorTime - processor).TotalSeconds / seconds * 100, "%");
        Print("frames_drawn", frames.Count, "frames");
        if (frames.Count > 0)
        {
            frames.Sort();
            Print("frame_median", frames[frames.Count / 2] * 1000, "ms");
            Print("frame_99th", frames[frames.Count * 99 / 100] * 1000, "ms");
        }
        window.Close();
    }
}

static void Print(string name, double value, string unit) =>
    Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{name} {value:0.##} {unit}"));
