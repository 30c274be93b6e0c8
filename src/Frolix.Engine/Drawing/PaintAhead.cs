using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Paints the pictures of a screen before it is seen: a little in each frame here, most of it on other threads.
/// Without a window nothing is painted ahead, and everything is ready at once.
/// </summary>
public sealed class PaintAhead
{
    /// <summary>Seconds of a frame that it may take while somebody waits for the screen, and while nobody does.</summary>
    const double Share = .010, IdleShare = .003;

    /// <summary>Seconds after which a screen is shown in any case; what is missing then is painted when it is drawn.</summary>
    const double Patience = .5;

    readonly Queue<Widget> needed = new();
    readonly List<Task> painting = [];
    readonly List<(Widget Widget, Action? Shown)> held = [];
    readonly SKNoDrawCanvas nowhere = new(1, 1);
    readonly Painter painter = new() { IsAhead = true };
    IEnumerator<Widget>? walk;
    double asked;
    bool mayHaveMore;

    /// <summary>Asked for another widget that will probably be seen soon, whenever nothing moves; null when there is none.</summary>
    public Func<Widget?>? Next { get; set; }

    /// <summary>Pixels per unit; 0 without a window.</summary>
    internal float Scale { get; set; }

    /// <summary>Whether everything that was needed is painted, or has been waited for long enough.</summary>
    public bool IsReady =>
        Scale == 0
        || walk == null && needed.Count == 0 && painting.Count == 0
        || Clocks.RealTime - asked > Patience;

    internal bool IsBusy => mayHaveMore || walk != null || needed.Count > 0 || painting.Count > 0 || held.Count > 0;

    /// <summary>Has the pictures of a widget painted now. It need not be active; it is laid out for its parent's size.</summary>
    public void Need(Widget widget)
    {
        if (Scale == 0)
            return;
        needed.Enqueue(widget);
        asked = Clocks.RealTime;
    }

    /// <summary>Leaves what has just come up unseen until its pictures are painted, so that no frame takes long.</summary>
    /// <param name="shown">Called when it is seen: at once without a window, and never when it was destroyed before.</param>
    public void Hold(Widget widget, Action? shown = null)
    {
        if (Scale == 0)
        {
            shown?.Invoke();
            return;
        }
        Need(widget);
        widget.Remains = 0;
        held.Add((widget, shown));
    }

    /// <summary>Goes on, for a part of a frame.</summary>
    /// <param name="isStill">Nothing moves and nobody does anything.</param>
    internal void Step(bool isStill)
    {
        painting.RemoveAll(static p => p.IsCompleted);
        if (held.Count > 0 && IsReady)
        {
            // Whoever is seen now may hold something else.
            var ready = held.Where(h => !h.Widget.IsDestroyed).ToArray();
            held.Clear();
            foreach (var (widget, shown) in ready)
            {
                widget.Remains = 1;
                if (shown != null)
                    Scene.Guarded(shown, s => s());
            }
        }

        var end = Clocks.RealTime + (isStill ? IdleShare : Share);
        while (Clocks.RealTime < end)
        {
            if (walk == null)
            {
                if (!needed.TryDequeue(out var widget) && isStill && painting.Count == 0)
                    widget = AskNext();
                if (widget == null)
                    return;
                walk = Walk(widget).GetEnumerator();
            }
            if (walk.MoveNext())
                Paint(walk.Current);
            else
                walk = null;
        }
    }

    Widget? AskNext()
    {
        Widget? next = null;
        // What is painted ahead must not drive out what is on the screen.
        if (Next != null && Pictures.HasRoom)
            Scene.Guarded(Next, ask => next = ask());
        mayHaveMore = next != null;
        return next;
    }

    void Paint(Widget widget)
    {
        foreach (var picture in Pictures.Collect(Draw))
            painting.Add(Task.Run(picture));

        void Draw()
        {
            try
            {
                widget.Draw(painter);
            }
            catch (Exception)
            {
                // It may not have been told yet what to show.
            }
        }
    }

    /// <summary>Every widget that a screen shows, with the painter set up for it.</summary>
    IEnumerable<Widget> Walk(Widget root)
    {
        if (root.IsDestroyed || root.Scene is not { } scene)
            yield break;
        if (!root.IsActive)
        {
            // What has never been seen has no size yet.
            var room = root.Parent is Widget { Size: { X: > 0, Y: > 0 } } parent
                ? parent.Size
                : new Vector2(scene.Width, Scene.Height);
            Scene.Guarded(root, r => r.Place(room));
        }
        foreach (var widget in Walk(root, Scale, Scale))
            yield return widget;
    }

    IEnumerable<Widget> Walk(SceneObject o, float scale, float settled)
    {
        if (!o.Visible)
            yield break;
        // What grows from nothing has its full size soon.
        scale *= o.Scale is { X: > .5f } or { Y: > .5f } ? Math.Max(o.Scale.X, o.Scale.Y) : 1;

        var widget = o as Widget;
        if (widget is { SettlesScale: true })
            settled = scale;
        if (widget is { IsDrawn: true, Size: { X: > 0, Y: > 0 } })
        {
            nowhere.SetMatrix(SKMatrix.CreateScale(scale, scale));
            painter.SettledScale = settled;
            painter.Begin(nowhere, scale, 1, widget);
            yield return widget;
        }

        for (var i = 0; i < o.Children.Count; i++)
            if (o.Children[i].Active)
                foreach (var child in Walk(o.Children[i], scale, settled))
                    yield return child;
    }
}
