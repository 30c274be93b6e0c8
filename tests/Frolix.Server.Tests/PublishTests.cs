using System.ComponentModel;
using System.Diagnostics;
using System.Globalization;
using System.Net;
using System.Net.Sockets;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>The published app, as friends get it: one folder that runs on a computer without .NET.</summary>
public sealed class PublishTests : IDisposable
{
    static readonly TimeSpan TestTimeout = TimeSpan.FromMinutes(5);

    readonly string folder = Directory.CreateTempSubdirectory("frolix-publish-").FullName;

    string AppFolder => Path.Combine(folder, "app");

    public void Dispose() => Directory.Delete(folder, recursive: true);

    static string FindRepository([CallerFilePath] string sourcePath = "") => Path.GetFullPath("../../..", sourcePath);

    Process Start(string program, params string[] arguments)
    {
        var startInfo = new ProcessStartInfo(program, arguments)
        {
            WorkingDirectory = folder,
            RedirectStandardInput = true, RedirectStandardOutput = true, RedirectStandardError = true,
        };
        // The app must not find an installed .NET.
        if (program != "dotnet")
        {
            startInfo.Environment["DOTNET_ROOT"] = folder;
            startInfo.Environment["PATH"] = folder;
        }
        startInfo.Environment["XDG_DATA_HOME"] = folder;
        // The window and the sound are turned off.
        startInfo.Environment["SDL_VIDEO_DRIVER"] = "dummy";
        startInfo.Environment["SDL_AUDIO_DRIVER"] = "dummy";
        return Process.Start(startInfo)!;
    }

    /// <summary>Returns the output of the program.</summary>
    async Task<string> RunAsync(string program, params string[] arguments)
    {
        using var process = Start(program, arguments);
        try
        {
            var reading = Task.WhenAll(process.StandardOutput.ReadToEndAsync(), process.StandardError.ReadToEndAsync());
            var output = string.Concat(await reading.WaitAsync(TestTimeout));
            await process.WaitForExitAsync();
            Assert.True(process.ExitCode == 0, output);
            return output;
        }
        finally
        {
            process.Kill(entireProcessTree: true);
        }
    }

    /// <summary>
    /// Runs the app like a player, but separately from all players on this computer.
    /// False if it hasn't started a room server.
    /// </summary>
    async Task<bool> RunWindowAsync(int seconds)
    {
        var port = ServerProcess.FindFreePort();
        var profile = $"test-{port}";
        try
        {
            var running = RunAsync(
                Path.Combine(AppFolder, "Frolix"), "--measure", $"{seconds}", "--port", $"{port}", "--profile", profile);
            var hasServer = false;

            // A separate thread, so that it doesn't miss the few seconds in which the server runs.
            var hasServerEnded = await Task.Factory.StartNew(
                () => SpinWait.SpinUntil(CheckServers, TestTimeout),
                CancellationToken.None, TaskCreationOptions.LongRunning, TaskScheduler.Default);

            var output = await running;
            Assert.True(output.Contains("first_frame") && !output.Contains("error:"), output);
            Assert.True(hasServerEnded, "The room server goes on after the window.");
            return hasServer;

            bool CheckServers()
            {
                Thread.Sleep(100);
                hasServer = hasServer || IsListening(port);
                return running.IsCompleted && FindServers().Length == 0;
            }
        }
        finally
        {
            foreach (var server in FindServers())
                server.Kill();
            // Only on Linux, the profile is in the test's own folder.
            var profileFolder = Path.Combine(
                Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), "Frolix", profile);
            if (Directory.Exists(profileFolder))
                Directory.Delete(profileFolder, recursive: true);
        }
    }

    /// <summary>If a terminal is closed, the shell sends a signal to the app, and then the system sends it again.</summary>
    async Task CloseTerminalAsync()
    {
        if (OperatingSystem.IsWindows())
            return;
        using var app = Start(Path.Combine(AppFolder, "Frolix"), "--screen", "Title/start", "--measure", "600");
        try
        {
            Assert.Contains("first_frame", await app.StandardOutput.ReadLineAsync().WaitAsync(TestTimeout), StringComparison.Ordinal);
            for (var signals = 0; signals < 2; signals++)
                using (var kill = Process.Start("kill", ["-HUP", $"{app.Id}"]))
                    await kill.WaitForExitAsync();
            await app.WaitForExitAsync().WaitAsync(TestTimeout);
            Assert.Equal(0, app.ExitCode);
        }
        finally
        {
            app.Kill();
        }
    }

    /// <summary>The room servers that run from the published folder.</summary>
    Process[] FindServers() => Array.FindAll(Process.GetProcessesByName("Frolix.Server"), server =>
    {
        try
        {
            return server.MainModule?.FileName.Contains(Path.GetFileName(folder)) == true;
        }
        catch (Exception e) when (e is Win32Exception or InvalidOperationException or IOException)
        {
            return false; // a process of another user, or one that has just ended
        }
    });

    static bool IsListening(int port)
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
        // This has separate build folders, so that it doesn't change the files of other tests.
        await RunAsync(
            "dotnet", "publish", Path.Combine(FindRepository(), "src/Frolix"),
            "-r", RuntimeInformation.RuntimeIdentifier, "--self-contained", "-c", "Debug",
            "--artifacts-path", Path.Combine(folder, "build"), "-o", AppFolder,
            "-p:RunAnalyzers=false", "-nodeReuse:false");
        Assert.True(File.Exists(Path.Combine(AppFolder, "licences/SoundFlow.Codecs.FFMpeg/LGPL-2.1.txt")));

        var picture = Path.Combine(folder, "title.png");
        await RunAsync(Path.Combine(AppFolder, "Frolix"), "--screen", "Title/start", "--png", picture, "--at", "0.1");
        Assert.True(new FileInfo(picture).Length > 50_000);

        await CloseTerminalAsync();

        // Without this list of servers, the app starts its own server.
        // It does so when the title appears, which takes longer on a busy computer.
        File.Delete(Path.Combine(AppFolder, "assets/servers.txt"));
        Assert.True(await RunWindowAsync(1) || await RunWindowAsync(30), "The app has started no room server.");

        var program = OperatingSystem.IsWindows() ? "Frolix.Server.exe" : "Frolix.Server";
        using var server = Start(Path.Combine(AppFolder, program), "--port", "0", "--while-used");
        try
        {
            var line = await server.StandardOutput.ReadLineAsync().WaitAsync(TestTimeout);
            Assert.True(line != null, "The room server ended.");
            var port = int.Parse(line.Split(' ')[^1], CultureInfo.InvariantCulture);

            var host = new SocketConnection($"127.0.0.1:{port}", static action => action(), TimeProvider.System);
            Assert.True(await host.ConnectAsync().WaitAsync(TestTimeout));
            var response = new TaskCompletionSource<object?[]?>();
            host.Request("host", ["a"], response.SetResult);
            var hostResponse = Assert.IsType<WireMap>((await response.Task.WaitAsync(TestTimeout))![0]);
            Assert.IsType<string>(hostResponse["msg"]);

            // The window that started the server is closed, but the player of another window is still in a room.
            server.StandardInput.Close();
            Assert.False(server.WaitForExit(TimeSpan.FromSeconds(5)));
            host.Close();
            // After the last player has left, the server ends.
            Assert.True(server.WaitForExit(TestTimeout));
        }
        finally
        {
            server.Kill();
        }
    }
}
