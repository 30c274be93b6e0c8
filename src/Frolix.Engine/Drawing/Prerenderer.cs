using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Paints the pictures of a screen before it is shown: a little in each frame, and most of it on worker threads.
/// Without a window, it paints nothing and is always ready.
/// </summary>
public sealed class Prerenderer
{
    /// <summary>Seconds per frame for this work. While nothing moves, the idle budget applies.</summary>
    const double FrameBudget = .010, IdleFrameBudget = .003;

    /// <summary>Seconds until a screen is shown in any case. Missing pictures are then painted when they are drawn.</summary>
    const double HideTimeout = .5;

    readonly Queue<Widget> requested = new();
    readonly List<Task> paintTasks = [];
    readonly List<(Widget Widget, Action? Shown)> hiddenWidgets = [];
    readonly SKNoDrawCanvas emptyCanvas = new(1, 1);
    readonly Painter painter = new() { IsPrerendering = true };
    IEnumerator<Widget>? currentWalk;
    double requestedAt;
    bool hadNextWidget;

    /// <summary>
    /// Returns another widget that will probably be shown soon. Null if there is none. Called while nothing moves.
    /// </summary>
    public Func<Widget?>? FindNextWidget { get; set; }

    /// <summary>Pixels per unit. 0 without a window.</summary>
    internal float Scale { get; set; }

    /// <summary>Whether all requested pictures are painted, or the timeout is over.</summary>
    public bool IsReady =>
        Scale == 0
        || currentWalk == null && requested.Count == 0 && paintTasks.Count == 0
        || Clocks.RealTime - requestedAt > HideTimeout;

    internal bool IsBusy =>
        hadNextWidget
        || currentWalk != null
        || requested.Count > 0
        || paintTasks.Count > 0
        || hiddenWidgets.Count > 0;

    /// <summary>
    /// Paints the pictures of a widget in the next frames.
    /// If the widget is inactive, it is laid out within its parent first.
    /// </summary>
    public void Prepare(Widget widget)
    {
        if (Scale == 0)
            return;
        requested.Enqueue(widget);
        requestedAt = Clocks.RealTime;
    }

    /// <summary>Hides a new widget until its pictures are painted, so that no frame takes long.</summary>
    /// <param name="onShown">
    /// Called when the widget is visible, without a window immediately. Not called if the widget is destroyed before.
    /// </param>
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

    /// <summary>Continues the work for a part of this frame.</summary>
    /// <param name="isStill">Whether nothing moves and there is no input.</param>
    internal void Step(bool isStill)
    {
        paintTasks.RemoveAll(static p => p.IsCompleted);
        if (hiddenWidgets.Count > 0 && IsReady)
        {
            // The callbacks below may hide more widgets.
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
        // Pictures for later must not replace those on the screen.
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
                // The widget may not have its content yet.
            }
        }
    }

    /// <summary>All visible widgets of a screen. The painter is prepared for each of them.</summary>
    IEnumerable<Widget> WidgetsToPaint(Widget root)
    {
        if (root.IsDestroyed || root.Scene is not { } scene)
            yield break;
        if (!root.IsActive)
        {
            // A widget that was never shown has no size yet.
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
        // A widget that grows from nothing will soon have its full size.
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
