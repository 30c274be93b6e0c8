using System.ComponentModel;
using System.Diagnostics;
using System.Globalization;
using System.Net;
using System.Net.Sockets;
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
        var start = new ProcessStartInfo(program, arguments)
        {
            WorkingDirectory = folder,
            RedirectStandardInput = true, RedirectStandardOutput = true, RedirectStandardError = true,
        };
        // No .NET to be found, and a home of its own.
        if (program != "dotnet")
        {
            start.Environment["DOTNET_ROOT"] = folder;
            start.Environment["PATH"] = folder;
        }
        start.Environment["XDG_DATA_HOME"] = folder;
        // Nobody sees or hears a window.
        start.Environment["SDL_VIDEO_DRIVER"] = "dummy";
        start.Environment["SDL_AUDIO_DRIVER"] = "dummy";
        return Process.Start(start)!;
    }

    /// <summary>Returns what the program has printed and logged.</summary>
    async Task<string> RunAsync(string program, params string[] arguments)
    {
        using var process = Start(program, arguments);
        try
        {
            var reading = Task.WhenAll(process.StandardOutput.ReadToEndAsync(), process.StandardError.ReadToEndAsync());
            var said = string.Concat(await reading.WaitAsync(Limit));
            await process.WaitForExitAsync();
            Assert.True(process.ExitCode == 0, said);
            return said;
        }
        finally
        {
            process.Kill(entireProcessTree: true);
        }
    }

    /// <summary>
    /// Runs the app as a player starts it, but apart from all who play on this machine.
    /// False when it has started no room server.
    /// </summary>
    async Task<bool> OpenWindowAsync(int seconds)
    {
        var port = ServerProcess.FreePort();
        var profile = $"test-{port}";
        try
        {
            var run = RunAsync(Path.Combine(Published, "Frolix"), "--measure", $"{seconds}", "--port", $"{port}", "--profile", profile);
            var hasServer = false;

            // On a thread of its own, which nothing keeps from looking in the few seconds for which the server is there.
            var hasEnded = await Task.Factory.StartNew(
                () => SpinWait.SpinUntil(LookOnce, Limit),
                CancellationToken.None, TaskCreationOptions.LongRunning, TaskScheduler.Default);

            var said = await run;
            Assert.True(said.Contains("first_frame") && !said.Contains("error:"), said);
            Assert.True(hasEnded, "The room server goes on after the window.");
            return hasServer;

            bool LookOnce()
            {
                Thread.Sleep(100);
                hasServer = hasServer || Listens(port);
                return run.IsCompleted && Servers().Length == 0;
            }
        }
        finally
        {
            foreach (var server in Servers())
                server.Kill();
            // Only Linux lets a program be given another home.
            var kept = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), "Frolix", profile);
            if (Directory.Exists(kept))
                Directory.Delete(kept, recursive: true);
        }
    }

    /// <summary>The room servers that run from the published folder.</summary>
    Process[] Servers() => Array.FindAll(Process.GetProcessesByName("Frolix.Server"), server =>
    {
        try
        {
            return server.MainModule?.FileName.Contains(Path.GetFileName(folder)) == true;
        }
        catch (Exception e) when (e is Win32Exception or InvalidOperationException or IOException)
        {
            return false; // another user's, or it has just ended
        }
    });

    static bool Listens(int port)
    {
        using var client = new TcpClient();
        try
        {
            client.Connect(IPAddress.Loopback, port);
            return true;
        }
        catch (SocketException)
        {
            return false;
        }
    }

    [Fact]
    public async Task A_published_app_draws_opens_its_window_and_hosts_a_room()
    {
        // Built apart, so that nothing is taken from under the other tests.
        await RunAsync(
            "dotnet", "publish", Path.Combine(Repository(), "src/Frolix"),
            "-r", RuntimeInformation.RuntimeIdentifier, "--self-contained", "-c", "Debug",
            "--artifacts-path", Path.Combine(folder, "build"), "-o", Published,
            "-p:RunAnalyzers=false", "-nodeReuse:false");
        Assert.True(File.Exists(Path.Combine(Published, "licences/SoundFlow.Codecs.FFMpeg/LGPL-2.1.txt")));

        var picture = Path.Combine(folder, "title.png");
        await RunAsync(Path.Combine(Published, "Frolix"), "--screen", "Title/start", "--png", picture, "--at", "0.1");
        Assert.True(new FileInfo(picture).Length > 50_000);

        // Whatever servers are named in this checkout, it is to start its own.
        // It does so once the title is there, which a busy machine takes longer for.
        File.Delete(Path.Combine(Published, "assets/servers.txt"));
        Assert.True(await OpenWindowAsync(1) || await OpenWindowAsync(30), "The app has started no room server.");

        var program = OperatingSystem.IsWindows() ? "Frolix.Server.exe" : "Frolix.Server";
        using var server = Start(Path.Combine(Published, program), "--port", "0", "--while-used");
        try
        {
            var line = await server.StandardOutput.ReadLineAsync().WaitAsync(Limit);
            Assert.True(line != null, "The room server ended.");
            var port = int.Parse(line.Split(' ')[^1], CultureInfo.InvariantCulture);

            var host = new SocketConnection($"127.0.0.1:{port}", static action => action(), TimeProvider.System);
            Assert.True(await host.ConnectAsync().WaitAsync(Limit));
            var answer = new TaskCompletionSource<object?[]?>();
            host.Request("host", ["a"], answer.SetResult);
            var hosted = Assert.IsType<WireMap>((await answer.Task.WaitAsync(Limit))![0]);
            Assert.IsType<string>(hosted["msg"]);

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
