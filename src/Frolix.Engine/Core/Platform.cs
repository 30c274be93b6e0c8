namespace Frolix.Engine;

/// <summary>
/// One running copy of the app: its clock, scene, input, sound and storage.
/// The window runs one; a test may run several side by side on one thread, so the static doors (<see cref="Clocks"/>,
/// <see cref="Preferences"/> …) ask the one whose frame is running.
/// </summary>
public sealed class Platform : IDisposable
{
    [ThreadStatic]
    static Platform? current;

    /// <summary>Goes along with work that a frame hands to other threads.</summary>
    static readonly AsyncLocal<Platform?> AsyncOwner = new();

    readonly MainQueue queue;
    readonly TaskScheduler workers;

    /// <param name="timeProvider">Where the clocks take their time from.</param>
    /// <param name="dataFolder">The profile's own folder; made when absent.</param>
    /// <param name="sound">Where sound goes; a silent output when null.</param>
    public Platform(TimeProvider timeProvider, string dataFolder, ISoundOutput? sound = null)
    {
        queue = new MainQueue(this);
        Clock = new Clock(timeProvider);
        using (Enter())
        {
            // Where somebody turns the clock, nothing may depend on how busy the machine is.
            workers = timeProvider is ManualClock ? TaskScheduler.FromCurrentSynchronizationContext() : TaskScheduler.Default;
            Web = new WebAccess(workers);
            Files = new FileStore(dataFolder);
            Albums = new Albums(Path.Combine(dataFolder, "pictures"), Path.Combine(dataFolder, "films"));
            PreferenceStore = new PreferenceStore(Files);
            Mixer = new Mixer(sound ?? new SilentOutput());
            Input = new InputState();
            Scene = new Scene();
        }
    }

    /// <summary>The app whose frame or set-up is running on this thread.</summary>
    public static Platform Current => current ?? throw new InvalidOperationException("No app runs on this thread.");

    /// <summary>The app for which this thread works, perhaps beside its frames; null when it is none's.</summary>
    internal static Platform? ThreadOwner => current ?? AsyncOwner.Value;

    /// <summary>Raised for every line that this app logs, on the thread that wrote it. The text carries no level mark.</summary>
    public event Action<LogLevel, string>? Logged;

    /// <summary>Lines of this app below this level are not written.</summary>
    public LogLevel LogThreshold { get; set; } = LogLevel.Warning;

    internal void RaiseLogged(LogLevel level, string text) => Logged?.Invoke(level, text);

    internal Clock Clock { get; }
    public FileStore Files { get; }
    public PreferenceStore PreferenceStore { get; }
    public Mixer Mixer { get; }
    public WebAccess Web { get; }
    public InputState Input { get; }
    public Prerenderer Prerenderer { get; } = new();
    public IClipboard Clipboard { get; set; } = new OwnClipboard();

    /// <summary>Shows an address in the system's browser or in the app that it belongs to, and says whether there was one.</summary>
    public Func<string, bool> TryOpenInBrowser { get; set; } = _ => false;

    /// <summary>Raised with an address that nothing on this machine shows.</summary>
    public event Action<string>? AddressNotOpened;

    /// <summary>Ends the app as closing its window does; does nothing without a window.</summary>
    public Action Quit { get; set; } = () => { };

    /// <summary>Brings the window before all others; does nothing without one.</summary>
    public Action BringToFront { get; set; } = () => { };

    /// <summary>Keeps the screen from going dark while people look at it without touching anything.</summary>
    public bool KeepsScreenOn { get; set; }

    /// <summary>What the window is shown on.</summary>
    public Display Display { get; set; } = new(160, 1080, default);

    public ICamera Camera { get; set; } = new NoCamera();
    public Albums Albums { get; set; }
    public IMicrophone Microphone { get; set; } = new NoMicrophone();
    public IMotion Motion { get; set; } = new NoMotion();
    public IFileDialogs FileDialogs { get; set; } = new NoFileDialogs();
    public Scene Scene { get; }

    /// <summary>The components of which the app has one, by their type.</summary>
    public Dictionary<Type, Component> Services { get; } = [];

    /// <summary>Turns a text key into the text of the interface's language; null when there is none.</summary>
    public Func<string, string?> FindText { get; set; } = _ => null;

    /// <summary>What the person has told the system to speak, best first, such as "zh-TW"; empty without a window.</summary>
    public IReadOnlyList<string> PreferredLanguages { get; set; } = [];

    /// <summary>Raised with true when the system puts the machine to sleep, with false when it has woken up.</summary>
    public event Action<bool>? SleepChanged;

    public void OpenAddress(string address)
    {
        if (!TryOpenInBrowser(address))
            AddressNotOpened?.Invoke(address);
    }

    /// <summary>Tells the app of a sleep's begin or end.</summary>
    public void ReportSleep(bool isAsleep)
    {
        using var _ = Enter();
        if (SleepChanged is { } handlers)
            Scene.CallGuarded(handlers, s => s(isAsleep));
    }

    /// <summary>Makes this app the current one until the result is disposed.</summary>
    public Scope Enter() => new(this);

    /// <summary>Runs an action on the main thread, after the steps of the running or next frame. Callable from any thread.</summary>
    public void Post(Action action) => queue.Post(static a => ((Action)a!)(), action);

    /// <summary>Leaves work that takes long to a worker; on a clock turned by hand the next frame does it.</summary>
    public Task<T> RunInBackground<T>(Func<T> work) =>
        Task.Factory.StartNew(work, CancellationToken.None, TaskCreationOptions.DenyChildAttach, workers);

    /// <summary>One turn of the loop, without the drawing: input, steps, routines, after-frame steps, queued continuations.</summary>
    public void RunFrame()
    {
        using var _ = Enter();
        Clock.BeginFrame();
        Input.BeginFrame(Scene);
        Scene.Step();
        queue.Run();
        Scene.Layout();
        Input.EndFrame(Scene);
    }

    /// <summary>Whether the next frame has anything to do but wait for input or for <see cref="Clock.NextDelayEndsAt"/>.</summary>
    public bool IsBusy => !queue.IsEmpty || Scene.IsBusy || Input.IsBusy;

    /// <summary>Raised from any thread when work was queued while the loop may be waiting.</summary>
    public event Action? Woken;

    internal void Wake() => Woken?.Invoke();

    public void Dispose()
    {
        using var _ = Enter();
        Scene.Root.Destroy();
        Mixer.Dispose();
        Web.Dispose();
        Camera.Dispose();
        Microphone.Dispose();
        Motion.Dispose();
        PreferenceStore.Dispose();
    }

    public readonly struct Scope : IDisposable
    {
        readonly Platform? previous;
        readonly SynchronizationContext? previousContext;

        internal Scope(Platform platform)
        {
            previous = current;
            previousContext = SynchronizationContext.Current;
            AsyncOwner.Value = current = platform;
            SynchronizationContext.SetSynchronizationContext(platform.queue);
        }

        public void Dispose()
        {
            AsyncOwner.Value = current = previous;
            SynchronizationContext.SetSynchronizationContext(previousContext);
        }
    }

    /// <summary>Brings awaited continuations back to the main thread.</summary>
    sealed class MainQueue(Platform platform) : SynchronizationContext
    {
        readonly Lock gate = new();
        List<(SendOrPostCallback Call, object? State)> waiting = [], running = [];

        public bool IsEmpty
        {
            get
            {
                lock (gate)
                    return waiting.Count == 0;
            }
        }

        public override void Post(SendOrPostCallback call, object? state)
        {
            lock (gate)
                waiting.Add((call, state));
            platform.Wake();
        }

        public override void Send(SendOrPostCallback call, object? state) =>
            throw new NotSupportedException("The main thread is never waited for.");

        public override SynchronizationContext CreateCopy() => this;

        /// <summary>Runs what is queued, and what that queues in turn, up to a bound so that the frame ends.</summary>
        public void Run()
        {
            for (var round = 0; round < 16; round++)
            {
                lock (gate)
                {
                    if (waiting.Count == 0)
                        return;
                    (waiting, running) = (running, waiting);
                }

                foreach (var (call, state) in running)
                {
                    try
                    {
                        call(state);
                    }
                    catch (Exception e)
                    {
                        Log.Error($"Unhandled in a continuation: {e}");
                    }
                }
                running.Clear();
            }
        }
    }
}

/// <param name="Density">Pixels an inch, as the system scales what it shows; 160 where it does not.</param>
/// <param name="Height">The window's height in pixels.</param>
/// <param name="Covered">Pixels at the window's edges that the system needs for itself, such as a camera's notch.</param>
public readonly record struct Display(int Density, int Height, Edges Covered);
