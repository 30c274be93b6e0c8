using System.Globalization;
using Frolix.Benchmarks;
using Frolix.Engine;
using Frolix.Server.Tests;

if (args is [Openings.Argument or Openings.AllArgument or Openings.MemoryArgument or CardRing.Argument, var width, var height, .. var more])
{
    Func<AppWindow, Task> tour = args[0] switch
    {
        Openings.AllArgument => window => Openings.MeasureViews(window, [.. more.Where(a => a != "--no-opengl")]),
        Openings.MemoryArgument => _ => Openings.MeasureMemory(3),
        CardRing.Argument => CardRing.Play,
        _ => Openings.MeasureFirstVisit,
    };
    return Openings.Run(
        int.Parse(width, CultureInfo.InvariantCulture),
        int.Parse(height, CultureInfo.InvariantCulture),
        openGl: !more.Contains("--no-opengl"),
        tour);
}

if (args is [Stranger.Argument, var server, .. var attacks])
{
    var stranger = new Stranger(server);
    await Task.WhenAll(attacks.Select(attack => stranger.RunAttack(attack, CancellationToken.None)));
}

// Each result is printed as "name value unit" as soon as it exists. Arguments select benchmarks.
Dictionary<string, Func<IAsyncEnumerable<Result>>> benchmarks = new()
{
    ["window"] = WindowBenchmarks.RunAsync,
    ["memory"] = WindowBenchmarks.RunMemoryAsync,
    ["rest"] = RestBenchmarks.RunAsync,
    ["game_end"] = GameEndBenchmarks.RunAsync,
    ["room"] = RoomBenchmarks.RunAsync,
    ["stranger"] = RoomBenchmarks.RunStrangerAsync,
    ["voice"] = VoiceBenchmarks.RunAsync,
};

foreach (var (name, benchmark) in benchmarks)
    await foreach (var result in args is [] || args.Contains(name) ? benchmark() : AsyncEnumerable.Empty<Result>())
        Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{result.Name} {result.Value:0.###} {result.Unit}"));
return 0;

namespace Frolix.Benchmarks
{
    public readonly record struct Result(string Name, double Value, string Unit);
}
