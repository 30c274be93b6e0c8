using System.Diagnostics;
using System.Globalization;

namespace Frolix.Benchmarks;

/// <summary>
/// Runs the app in a window and reads its measurements: start-up time, frame times, and processor time at rest.
/// </summary>
static class WindowBenchmarks
{
    static readonly (string Name, string[] Arguments)[] Runs =
    [
        ("title", ["--measure", "5"]),
        ("gallery_in_motion", ["--screen", "Gallery/motion", "--measure", "5"]),
        ("2000_tiles_scrolling", ["--screen", "Engine/2000-tiles", "--measure", "5"]),
        ("drawing_4k", ["--screen", "Engine/drawing", "--size", "3840x2160", "--no-opengl", "--measure", "5"]),
        ("at_rest", ["--screen", "Gallery/buttons", "--measure", "5"]),
    ];

    public static async IAsyncEnumerable<Result> RunAsync()
    {
        using var display = CreateDisplay();
        if (display == null && OperatingSystem.IsLinux() && Environment.GetEnvironmentVariable("DISPLAY") == null)
        {
            Console.Error.WriteLine("No display, and no Xvfb to make one: the window is not measured.");
            yield break;
        }

        foreach (var (name, arguments) in Runs)
        {
            string[] all = ["--profile", "benchmark", "--size", "1920x1080", .. arguments];
            await foreach (var result in MeasureAsync(name, "Frolix.dll", all, display != null))
                yield return result;
        }

        await foreach (var result in MeasureAsync(
            "card_ring", "Frolix.Benchmarks.dll", [CardRing.Argument, "1920", "1080"], display != null))
        {
            yield return result;
        }

        var longestOpening = 0.0;
        foreach (var argument in (string[])[Openings.Argument, Openings.AllArgument])
            await foreach (var result in MeasureAsync(
                "screen_opening", "Frolix.Benchmarks.dll", [argument, "1920", "1080"], display != null))
            {
                longestOpening = Math.Max(longestOpening, result.Value);
                yield return result;
            }
        yield return new Result("screen_opening_worst", longestOpening, "ms");
    }

    /// <summary>The app's memory after each round through all views.</summary>
    public static async IAsyncEnumerable<Result> RunMemoryAsync()
    {
        using var display = CreateDisplay();
        string[] arguments = [Openings.MemoryArgument, "1920", "1080"];
        await foreach (var result in MeasureAsync("memory", "Frolix.Benchmarks.dll", arguments, display != null))
            yield return result;
    }

    /// <summary>Runs a program in a window, and returns the measurements that it prints.</summary>
    static async IAsyncEnumerable<Result> MeasureAsync(string name, string program, string[] arguments, bool usesCreatedDisplay)
    {
        var start = new ProcessStartInfo("dotnet", [Path.Combine(AppContext.BaseDirectory, program), .. arguments])
        {
            RedirectStandardOutput = true,
        };
        if (usesCreatedDisplay)
            start.Environment["DISPLAY"] = DisplayName;
        using var app = Process.Start(start)!;
        while (await app.StandardOutput.ReadLineAsync() is { } line)
            if (line.Split(' ') is [var figureName, var value, var unit])
                yield return new Result($"{name}_{figureName}", double.Parse(value, CultureInfo.InvariantCulture), unit);

        await app.WaitForExitAsync();
        if (app.ExitCode != 0)
            throw new InvalidOperationException($"{name} ended with {app.ExitCode}.");
    }

    const string DisplayName = ":93";

    /// <summary>Starts a virtual screen if the computer has no display. Null if this isn't necessary or possible.</summary>
    static Display? CreateDisplay()
    {
        if (!OperatingSystem.IsLinux() || Environment.GetEnvironmentVariable("DISPLAY") != null || !File.Exists("/usr/bin/Xvfb"))
            return null;
        var display = new Display(Process.Start("Xvfb", [DisplayName, "-screen", "0", "3840x2160x24"]));
        Thread.Sleep(1000);
        return display;
    }

    sealed class Display(Process server) : IDisposable
    {
        public void Dispose()
        {
            server.Kill();
            server.Dispose();
        }
    }
}
