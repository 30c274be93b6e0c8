using System.Diagnostics;
using System.Net;
using System.Net.Sockets;

namespace Frolix.Server.Tests;

/// <summary>A room server of its own, with an empty data folder, on a free port of this machine.</summary>
sealed class ServerProcess : IDisposable
{
    readonly string dataFolder = Directory.CreateTempSubdirectory("frolix-benchmark-").FullName;
    Process process = null!;

    public int Port { get; } = FindFreePort();

    public string Endpoint => $"127.0.0.1:{Port}";

    /// <summary>The most memory that it has had so far, in MB.</summary>
    public double PeakMemory
    {
        get
        {
            process.Refresh();
            return process.PeakWorkingSet64 / 1e6;
        }
    }

    /// <summary>The time that it has had of all cores.</summary>
    public TimeSpan ProcessorTime
    {
        get
        {
            process.Refresh();
            return process.TotalProcessorTime;
        }
    }

    public static async Task<ServerProcess> StartAsync()
    {
        var server = new ServerProcess();
        await server.StartProcessAsync();
        return server;
    }

    /// <summary>Also after <see cref="Kill"/>, with what it has kept.</summary>
    public async Task StartProcessAsync()
    {
        var program = Path.Combine(AppContext.BaseDirectory, "Frolix.Server.dll");
        process = Process.Start(new ProcessStartInfo("dotnet", [program, "--port", $"{Port}"])
        {
            RedirectStandardOutput = true,
            Environment = { ["XDG_DATA_HOME"] = dataFolder },
        })!;
        if (await process.StandardOutput.ReadLineAsync() == null)
            throw new InvalidOperationException("the server did not start");
    }

    /// <summary>From one moment to the next, as a crash does.</summary>
    public void Kill()
    {
        process.Kill();
        process.WaitForExit();
        process.Dispose();
    }

    public void Dispose()
    {
        Kill();
        Directory.Delete(dataFolder, recursive: true);
    }

    public static int FindFreePort()
    {
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        return ((IPEndPoint)listener.LocalEndpoint).Port;
    }
}
