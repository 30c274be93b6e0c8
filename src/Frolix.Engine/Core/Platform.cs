namespace Frolix.Engine;

/// <summary>
/// One running app: its clock, scene, input, sound and storage.
/// A window runs one app, but a test may run several on one thread.
/// Static classes such as <see cref="Clocks"/> and <see cref="Preferences"/> belong to the app whose frame is running.
/// </summary>
public sealed class Platform : IDisposable
{
    [ThreadStatic]
    static Platform? current;

    /// <summary>The app that started the current background work.</summary>
    static readonly AsyncLocal<Platform?> AsyncOwner = new();

    readonly MainQueue queue;
    readonly TaskScheduler workers;

    /// <param name="timeProvider">The source of time for all clocks.</param>
    /// <param name="dataFolder">The folder for the app's data. It is created if it doesn't exist.</param>
    /// <param name="sound">The output for sound. Null for silence.</param>
    public Platform(TimeProvider timeProvider, string dataFolder, ISoundOutput? sound = null)
    {
        queue = new MainQueue(this);
        Clock = new Clock(timeProvider);
        using (Enter())
        {
            // With a manual clock, background work runs on the main thread, so that tests don't depend on the computer's speed.
            workers = timeProvider is ManualClock ? new MainThreadWorkers(queue) : TaskScheduler.Default;
            Web = new WebAccess(workers);
            Files = new FileStore(dataFolder);
            Albums = new Albums(Path.Combine(dataFolder, "pictures"), Path.Combine(dataFolder, "films"));
            PreferenceStore = new PreferenceStore(Files);
            Mixer = new Mixer(sound ?? new SilentOutput());
            Input = new InputState();
            Scene = new Scene();
        }
    }

    /// <summary>The app whose frame or start is running on this thread.</summary>
    public static Platform Current => current ?? throw new InvalidOperationException("No app runs on this thread.");

    /// <summary>The app that this thread works for, also in the background. Null if there is none.</summary>
    internal static Platform? ThreadOwner => current ?? AsyncOwner.Value;

    /// <summary>
    /// Raised for every entry that this app logs, on the thread that logs it. The text doesn't contain the level.
    /// </summary>
    public event Action<LogLevel, string>? Logged;

    /// <summary>Entries of this app below this level aren't printed. <see cref="Logged"/> is raised for all entries.</summary>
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

    /// <summary>
    /// Opens an address in the system's browser, or in the app that is responsible for it.
    /// False if that isn't possible.
    /// </summary>
    public Func<string, bool> TryOpenInBrowser { get; set; } = _ => false;

    /// <summary>Raised with an address that no app on this computer can open.</summary>
    public event Action<string>? AddressNotOpened;

    /// <summary>Closes the app's window. Does nothing without a window.</summary>
    public Action Quit { get; set; } = () => { };

    /// <summary>Brings the window to the front. Does nothing without a window.</summary>
    public Action BringToFront { get; set; } = () => { };

    /// <summary>Whether the screen stays on while there is no input.</summary>
    public bool KeepsScreenOn { get; set; }

    /// <summary>The size and scale of the window's screen.</summary>
    public Display Display { get; set; } = new(160, 1080, default);

    public ICamera Camera { get; set; } = new NoCamera();
    public Albums Albums { get; set; }
    public IMicrophone Microphone { get; set; } = new NoMicrophone();
    public IMotion Motion { get; set; } = new NoMotion();
    public IFileDialogs FileDialogs { get; set; } = new NoFileDialogs();
    public Scene Scene { get; }

    /// <summary>The components that exist only once in the app, by their type.</summary>
    public Dictionary<Type, Component> Services { get; } = [];

    /// <summary>Returns the text for a text key in the language of the interface. Null if there is none.</summary>
    public Func<string, string?> FindText { get; set; } = _ => null;

    /// <summary>
    /// The languages from the system's settings, preferred ones first, such as "zh-TW". Empty without a window.
    /// </summary>
    public IReadOnlyList<string> PreferredLanguages { get; set; } = [];

    /// <summary>
    /// Raised with true when the computer goes to sleep and with false when it wakes up.
    /// On desktop systems, both are raised after waking up, because these systems don't announce sleep.
    /// </summary>
    public event Action<bool>? SleepChanged;

    public void OpenAddress(string address)
    {
        if (!TryOpenInBrowser(address))
            AddressNotOpened?.Invoke(address);
    }

    /// <summary>Raises <see cref="SleepChanged"/>.</summary>
    public void ReportSleep(bool isAsleep)
    {
        using var _ = Enter();
        if (SleepChanged is { } handlers)
            Scene.CallGuarded(handlers, s => s(isAsleep));
    }

    /// <summary>Makes this app the current one on this thread until the result is disposed.</summary>
    public Scope Enter() => new(this);

    /// <summary>
    /// Runs an action on the main thread, after the steps of the current or next frame. Can be called from any thread.
    /// </summary>
    public void Post(Action action) => queue.Post(static a => ((Action)a!)(), action);

    /// <summary>
    /// Runs slow work on a worker thread. With a <see cref="ManualClock"/>, the main thread does it during a frame.
    /// </summary>
    public Task<T> RunInBackground<T>(Func<T> work) =>
        Task.Factory.StartNew(work, CancellationToken.None, TaskCreationOptions.DenyChildAttach, workers);

    /// <summary>Runs one frame, but draws nothing: input, steps, routines and queued actions.</summary>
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

    /// <summary>
    /// Whether the next frame has work to do: input, queued actions, motion or steps of components. Delays don't count.
    /// </summary>
    public bool IsBusy => !queue.IsEmpty || Scene.IsBusy || Input.IsBusy;

    /// <summary>Raised on any thread when an action is queued, because the app's loop may be waiting.</summary>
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

    /// <summary>Runs posted actions, and code after an await, on the main thread.</summary>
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

        /// <summary>
        /// Runs the queued actions and those that they queue in turn. It stops after 16 rounds, so that the frame ends.
        /// </summary>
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

    /// <summary>
    /// Does background work on the main thread, during a frame. As on a real worker thread, the work can't use the app.
    /// </summary>
    sealed class MainThreadWorkers(MainQueue queue) : TaskScheduler
    {
        protected override void QueueTask(Task task) => queue.Post(_ => Run(task), null);

        protected override bool TryExecuteTaskInline(Task task, bool taskWasPreviouslyQueued) => false;

        protected override IEnumerable<Task> GetScheduledTasks() => [];

        void Run(Task task)
        {
            var app = current;
            var context = SynchronizationContext.Current;
            current = null;
            // Otherwise, code that awaits this work would continue inside it.
            SynchronizationContext.SetSynchronizationContext(null);
            try
            {
                TryExecuteTask(task);
            }
            finally
            {
                current = app;
                SynchronizationContext.SetSynchronizationContext(context);
            }
        }
    }
}

/// <param name="Density">Pixels per inch: 160, multiplied by the system's scale.</param>
/// <param name="Height">The window's height in pixels.</param>
/// <param name="Covered">Pixels at the window's edges that the system needs for itself, for example for a camera notch.</param>
public readonly record struct Display(int Density, int Height, Edges Covered);
