using System.Collections.Concurrent;
using System.Net;
using Frolix.Engine;

namespace Frolix.Tests.Services;

/// <summary>The services of the app, without its screens.</summary>
public abstract class ServiceStage : IDisposable
{
    readonly Platform.Scope scope;
    readonly ConcurrentQueue<string> loggedLines = [];

    protected ServiceStage()
    {
        Stage = new Stage(new ServicesOnly());
        Stage.Platform.Logged += (_, text) => loggedLines.Enqueue(text);
        // The test needs the context of the test runner. Otherwise the runner would wait for frames that don't run.
        var runnerContext = SynchronizationContext.Current;
        scope = Stage.Platform.Enter();
        SynchronizationContext.SetSynchronizationContext(runnerContext);
        Stage.Platform.Web.Handler = Server;
        Stage.RunFrame();
    }

    protected Stage Stage { get; private set; }

    private protected TestServer Server { get; } = new();

    protected IEnumerable<string> Logged => loggedLines;

    public virtual void Dispose()
    {
        scope.Dispose();
        Stage.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>Starts a task in the same way as a frame of the app, and runs frames until the task has ended.</summary>
    protected void RunTask(Func<Task> start)
    {
        Task task;
        using (Stage.Platform.Enter())
            task = start();
        Assert.True(Stage.RunUntil(() => task.IsCompleted));
    }

    protected sealed class ServicesOnly : IApp
    {
        public void Start(StartOptions options) => ServiceObjects.Create(options);
    }
}

/// <summary>Answers web requests as the test defines it, and stores their addresses.</summary>
sealed class TestServer : HttpMessageHandler
{
    /// <summary>All responses wait for this task.</summary>
    public Task Ready { get; set; } = Task.CompletedTask;

    public Func<HttpRequestMessage, string, (int Status, string Body)> Answer { get; set; } = static (_, _) => (404, "");

    /// <summary>The body of all responses, instead of the text from <see cref="Answer"/>.</summary>
    public byte[]? Bytes { get; set; }

    /// <summary>Returns the file for a GET request. Null if the file doesn't exist.</summary>
    public Func<string, byte[]?>? File { get; set; }

    public List<string> Requests { get; } = [];

    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
    {
        var form = request.Content == null ? "" : await request.Content.ReadAsStringAsync(cancel);
        Requests.Add($"{request.Method} {request.RequestUri!.AbsoluteUri}");
        if (File != null && request.Method == HttpMethod.Get)
        {
            return File(request.RequestUri!.AbsolutePath) is { } bytes
                ? new(HttpStatusCode.OK) { Content = new ByteArrayContent(bytes) }
                : new(HttpStatusCode.NotFound);
        }
        var (status, body) = Answer(request, form);
        await Ready;
        if (Bytes != null)
            return new((HttpStatusCode)status) { Content = new ByteArrayContent(Bytes) };
        return new((HttpStatusCode)status) { Content = new StringContent(body) };
    }
}
