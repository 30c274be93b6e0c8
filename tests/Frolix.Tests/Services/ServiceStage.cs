using System.Net;
using Frolix.Engine;

namespace Frolix.Tests.Services;

/// <summary>The services alone, on a stage of their own. They are reached through statics, so one test at a time may use them.</summary>
[Collection("app")]
public abstract class ServiceStage : IDisposable
{
    readonly Platform.Scope scope;
    readonly List<(LogLevel Level, string Text)> lines = [];

    protected ServiceStage()
    {
        Log.Written += Note;
        Stage = new Stage(new ServicesOnly());
        // The test itself keeps the runner's context, or the runner would wait for frames that nobody runs.
        var runners = SynchronizationContext.Current;
        scope = Stage.Platform.Enter();
        SynchronizationContext.SetSynchronizationContext(runners);
        Stage.Platform.Web.Handler = Server;
        Stage.Frame();
    }

    protected Stage Stage { get; private set; }

    private protected TestServer Server { get; } = new();

    protected IEnumerable<string> Logged => lines.Select(l => l.Text);

    public virtual void Dispose()
    {
        scope.Dispose();
        Stage.Dispose();
        Log.Written -= Note;
        GC.SuppressFinalize(this);
    }

    void Note(LogLevel level, string text)
    {
        lock (lines)
            lines.Add((level, text));
    }

    /// <summary>Starts something as a frame of the app would, and runs frames until it has ended.</summary>
    protected void Finish(Func<Task> start)
    {
        Task task;
        using (Stage.Platform.Enter())
            task = start();
        Assert.True(SpinWait.SpinUntil(() =>
        {
            Stage.Run(1 / 60.0);
            return task.IsCompleted;
        }, 10_000));
    }

    sealed class ServicesOnly : IApp
    {
        public void Start(StartOptions options) => ServiceObjects.Create(options);
    }
}

/// <summary>Answers web requests as told, and remembers them.</summary>
sealed class TestServer : HttpMessageHandler
{
    public Func<HttpRequestMessage, string, (int Status, string Body)> Answer { get; set; } = static (_, _) => (404, "");

    /// <summary>Answers a GET with a file; null is not found.</summary>
    public Func<string, byte[]?>? File { get; set; }

    public List<string> Requests { get; } = [];

    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
    {
        var form = request.Content == null ? "" : await request.Content.ReadAsStringAsync(cancel);
        lock (Requests)
            Requests.Add($"{request.Method} {request.RequestUri!.AbsoluteUri}");
        if (File != null && request.Method == HttpMethod.Get)
            return File(request.RequestUri!.AbsolutePath) is { } bytes ? new(HttpStatusCode.OK) { Content = new ByteArrayContent(bytes) } : new(HttpStatusCode.NotFound);
        var (status, body) = Answer(request, form);
        return new((HttpStatusCode)status) { Content = new StringContent(body) };
    }
}
