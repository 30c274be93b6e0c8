using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Paints the pictures of a screen before it is seen: a little in each frame here, most of it on other threads.
/// Without a window nothing is painted ahead, and everything is ready at once.
/// </summary>
public sealed class Prerenderer
{
    /// <summary>Seconds of a frame that it may take while somebody waits for the screen, and while nobody does.</summary>
    const double FrameBudget = .010, IdleFrameBudget = .003;

    /// <summary>Seconds after which a screen is shown in any case; what is missing then is painted when it is drawn.</summary>
    const double HideTimeout = .5;

    readonly Queue<Widget> requested = new();
    readonly List<Task> paintTasks = [];
    readonly List<(Widget Widget, Action? Shown)> hiddenWidgets = [];
    readonly SKNoDrawCanvas emptyCanvas = new(1, 1);
    readonly Painter painter = new() { IsPrerendering = true };
    IEnumerator<Widget>? currentWalk;
    double requestedAt;
    bool hadNextWidget;

    /// <summary>Asked for another widget that will probably be seen soon, whenever nothing moves; null when there is none.</summary>
    public Func<Widget?>? FindNextWidget { get; set; }

    /// <summary>Pixels per unit; 0 without a window.</summary>
    internal float Scale { get; set; }

    /// <summary>Whether everything that was needed is painted, or has been waited for long enough.</summary>
    public bool IsReady =>
        Scale == 0
        || currentWalk == null && requested.Count == 0 && paintTasks.Count == 0
        || Clocks.RealTime - requestedAt > HideTimeout;

    internal bool IsBusy => hadNextWidget || currentWalk != null || requested.Count > 0 || paintTasks.Count > 0 || hiddenWidgets.Count > 0;

    /// <summary>Has the pictures of a widget painted now. It need not be active; it is laid out for its parent's size.</summary>
    public void Prepare(Widget widget)
    {
        if (Scale == 0)
            return;
        requested.Enqueue(widget);
        requestedAt = Clocks.RealTime;
    }

    /// <summary>Leaves what has just come up unseen until its pictures are painted, so that no frame takes long.</summary>
    /// <param name="onShown">Called when it is seen: at once without a window, and never when it was destroyed before.</param>
    public void HideUntilReady(Widget widget, Action? onShown = null)
    {
        if (Scale == 0)
        {
            onShown?.Invoke();
            return;
        }
        Prepare(widget);
        widget.TemporaryAlpha = 0;
        hiddenWidgets.Add((widget, onShown));
    }

    /// <summary>Goes on, for a part of a frame.</summary>
    /// <param name="isStill">Nothing moves and nobody does anything.</param>
    internal void Step(bool isStill)
    {
        paintTasks.RemoveAll(static p => p.IsCompleted);
        if (hiddenWidgets.Count > 0 && IsReady)
        {
            // Whoever is seen now may hold something else.
            var ready = hiddenWidgets.Where(h => !h.Widget.IsDestroyed).ToArray();
            hiddenWidgets.Clear();
            foreach (var (widget, shown) in ready)
            {
                widget.TemporaryAlpha = 1;
                if (shown != null)
                    Scene.CallGuarded(shown, s => s());
            }
        }

        var end = Clocks.RealTime + (isStill ? IdleFrameBudget : FrameBudget);
        while (Clocks.RealTime < end)
        {
            if (currentWalk == null)
            {
                if (!requested.TryDequeue(out var widget) && isStill && paintTasks.Count == 0)
                    widget = RequestNextWidget();
                if (widget == null)
                    return;
                currentWalk = WidgetsToPaint(widget).GetEnumerator();
            }
            if (currentWalk.MoveNext())
                Paint(currentWalk.Current);
            else
                currentWalk = null;
        }
    }

    Widget? RequestNextWidget()
    {
        Widget? next = null;
        // What is painted ahead must not drive out what is on the screen.
        if (FindNextWidget != null && Pictures.HasSpareMemory)
            Scene.CallGuarded(FindNextWidget, findNext => next = findNext());
        hadNextWidget = next != null;
        return next;
    }

    void Paint(Widget widget)
    {
        foreach (var picture in Pictures.CollectWork(Draw))
            paintTasks.Add(Task.Run(picture));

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
    IEnumerable<Widget> WidgetsToPaint(Widget root)
    {
        if (root.IsDestroyed || root.Scene is not { } scene)
            yield break;
        if (!root.IsActive)
        {
            // What has never been seen has no size yet.
            var area = root.Parent is Widget { Size: { X: > 0, Y: > 0 } } parent
                ? parent.Size
                : new Vector2(scene.Width, Scene.Height);
            Scene.CallGuarded(root, r => r.Place(area));
        }
        foreach (var widget in WidgetsToPaint(root, Scale, Scale))
            yield return widget;
    }

    IEnumerable<Widget> WidgetsToPaint(SceneObject o, float scale, float finalScale)
    {
        if (!o.Visible)
            yield break;
        // What grows from nothing has its full size soon.
        scale *= o.Scale is { X: > .5f } or { Y: > .5f } ? Math.Max(o.Scale.X, o.Scale.Y) : 1;

        var widget = o as Widget;
        if (widget is { IsScaleFinal: true })
            finalScale = scale;
        if (widget is { IsDrawn: true, Size: { X: > 0, Y: > 0 } })
        {
            emptyCanvas.SetMatrix(SKMatrix.CreateScale(scale, scale));
            painter.FinalScale = finalScale;
            painter.Begin(emptyCanvas, scale, 1, widget);
            yield return widget;
        }

        for (var i = 0; i < o.Children.Count; i++)
            if (o.Children[i].Active)
                foreach (var child in WidgetsToPaint(o.Children[i], scale, finalScale))
                    yield return child;
    }
}
