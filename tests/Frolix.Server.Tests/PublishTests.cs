using System.Diagnostics;
using System.Globalization;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>The app as friends get it: one folder that runs on a machine without anything of .NET.</summary>
public sealed class PublishTests : IDisposable
{
    static readonly TimeSpan Limit = TimeSpan.FromMinutes(5);

    readonly string folder = Directory.CreateTempSubdirectory("frolix-publish-").FullName;

    string Published => Path.Combine(folder, "app");

    public void Dispose() => Directory.Delete(folder, recursive: true);

    static string Repository([CallerFilePath] string here = "") => Path.GetFullPath("../../..", here);

    Process Start(string program, params string[] arguments)
    {
        var start = new ProcessStartInfo(program, arguments) { WorkingDirectory = folder, RedirectStandardInput = true, RedirectStandardOutput = true };
        // No .NET to be found, and a home of its own.
        if (program != "dotnet")
            (start.Environment["DOTNET_ROOT"], start.Environment["PATH"]) = (folder, folder);
        start.Environment["XDG_DATA_HOME"] = folder;
        return Process.Start(start)!;
    }

    async Task RunAsync(string program, params string[] arguments)
    {
        using var process = Start(program, arguments);
        var said = await process.StandardOutput.ReadToEndAsync().WaitAsync(Limit);
        await process.WaitForExitAsync();
        Assert.True(process.ExitCode == 0, said);
    }

    [Fact]
    public async Task A_published_app_draws_and_hosts_a_room()
    {
        // Built apart, so that nothing is taken from under the other tests.
        await RunAsync("dotnet", "publish", Path.Combine(Repository(), "src/Frolix"), "-r", RuntimeInformation.RuntimeIdentifier, "--self-contained",
            "-c", "Debug", "--artifacts-path", Path.Combine(folder, "build"), "-o", Published, "-p:RunAnalyzers=false", "-nodeReuse:false");
        Assert.True(File.Exists(Path.Combine(Published, "licences/SoundFlow.Codecs.FFMpeg/LGPL-2.1.txt")));
        var picture = Path.Combine(folder, "title.png");
        await RunAsync(Path.Combine(Published, "Frolix"), "--screen", "Title/start", "--png", picture, "--at", "0.1");
        Assert.True(new FileInfo(picture).Length > 50_000);

        using var server = Start(Path.Combine(Published, "Frolix.Server"), "--port", "0", "--while-used");
        try
        {
            var line = await server.StandardOutput.ReadLineAsync().WaitAsync(Limit);
            Assert.True(line != null, "The room server ended.");
            var port = int.Parse(line.Split(' ')[^1], CultureInfo.InvariantCulture);
            var host = new SocketConnection($"127.0.0.1:{port}", static action => action(), TimeProvider.System);
            Assert.True(await host.ConnectAsync().WaitAsync(Limit));
            var answer = new TaskCompletionSource<object?[]?>();
            host.Request("host", ["a"], answer.SetResult);
            Assert.IsType<string>(Assert.IsType<WireMap>((await answer.Task.WaitAsync(Limit))![0])["msg"]);
            // The window that started it closes; another one's player is still in a room.
            server.StandardInput.Close();
            Assert.False(server.WaitForExit(TimeSpan.FromSeconds(5)));
            host.Close();
            // Then nothing runs from the folder any more.
            Assert.True(server.WaitForExit(Limit));
        }
        finally
        {
            server.Kill();
        }
    }
}
