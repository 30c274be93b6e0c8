using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>The tree of all objects of an app, and the areas that have changed since the last picture.</summary>
public sealed class Scene
{
    /// <summary>The height of every screen in interface units.</summary>
    public const float Height = 1280;

    readonly List<Component> stepping = [], afterStepping = [], starting = [], currentPass = [];
    List<Widget> animating = [], animatingPass = [];
    readonly List<SceneObject> changedObjects = [];
    readonly List<SKRect> damage = [];
    internal readonly RoutineList Routines = new();

    public Scene()
    {
        Root = new Widget { Name = "Root", Width = Height * 16 / 9, Height = Height };
        Root.BecomeRoot(this);
    }

    public Widget Root { get; }

    /// <summary>The number of objects in the scene.</summary>
    public int ObjectCount { get; internal set; }

    /// <summary>How many objects have ever entered the scene.</summary>
    internal long ArrivalCount { get; set; }

    public float Width => Root.Width;

    /// <summary>Raised after the width has changed.</summary>
    public event Action? Resized;

    /// <summary>The running sequences. They advance after the routines.</summary>
    public SequenceList Sequences { get; } = new();

    /// <summary>Sets the width of the screen. The height is always <see cref="Height"/>.</summary>
    public void Resize(float width)
    {
        if (Root.Width == width)
            return;
        Root.Width = width;
        DamageAll();
        Layout();
        if (Resized is { } handlers)
            CallGuarded(handlers, static r => r());
    }

    /// <summary>The first active object with this tag. Null if there is none.</summary>
    public SceneObject? FindByTag(string tag) => Root.Tree().FirstOrDefault(o => o.IsActive && o.Tag == tag);

    /// <summary>All components of this type, in the order of the tree.</summary>
    public IEnumerable<T> All<T>() where T : class => Root.Tree().SelectMany(o => o.Components).OfType<T>();

    /// <summary>Updates all texts after the language has changed.</summary>
    public void RefreshTexts()
    {
        foreach (var o in Root.Tree())
            if (o is ILocalised text)
                text.RefreshText();
    }

    internal bool IsBusy =>
        animating.Count > 0
        || Routines.Count > 0
        || Sequences.Count > 0
        || stepping.Count > 0
        || afterStepping.Count > 0
        || starting.Count > 0;

    internal void Step()
    {
        StartComponents();

        (animating, animatingPass) = (animatingPass, animating);
        foreach (var widget in animatingPass)
        {
            // Reset first, so that an animation can start the next one when it ends.
            widget.IsAnimating = false;
            if (!widget.IsActive)
                FinishAnimation(widget);
            else if (AnimateGuarded(widget, Clocks.UnscaledDelta))
                AddAnimation(widget);
        }
        animatingPass.Clear();

        RunSteps(stepping, static c => c.OnStep());
        Routines.Step();
        Sequences.Step();
        StartComponents();
        RunSteps(afterStepping, static c => c.OnAfterStep());
    }

    /// <summary>
    /// Completes the animation of an inactive widget, so that the widget isn't in mid-motion when it is shown again.
    /// </summary>
    static void FinishAnimation(Widget widget)
    {
        const int maxSeconds = 60; // Some animations never end.
        for (var seconds = 0; seconds < maxSeconds && !widget.IsDestroyed && AnimateGuarded(widget, 1); seconds++)
        {
        }
    }

    static bool AnimateGuarded(Widget widget, float seconds)
    {
        try
        {
            return widget.Animate(seconds);
        }
        catch (Exception e)
        {
            Log.Error($"The animation of {widget} failed: {e}");
            return false;
        }
    }

    internal void AddAnimation(Widget widget)
    {
        if (!widget.IsAnimating)
        {
            widget.IsAnimating = true;
            animating.Add(widget);
        }
    }

    internal void AddSteps(Component component)
    {
        if (component.UsedSteps.Start && !component.isStarted)
            starting.Add(component);
        if (component.UsedSteps.Step)
            stepping.Add(component);
        if (component.UsedSteps.AfterStep)
            afterStepping.Add(component);
    }

    internal void RemoveSteps(Component component)
    {
        if (component.UsedSteps.Start)
            starting.Remove(component);
        if (component.UsedSteps.Step)
            stepping.Remove(component);
        if (component.UsedSteps.AfterStep)
            afterStepping.Remove(component);
    }

    void StartComponents()
    {
        while (starting.Count > 0)
        {
            var component = starting[0];
            starting.RemoveAt(0);
            component.isStarted = true;
            CallGuarded(component, static c => c.OnStart());
        }
    }

    void RunSteps(List<Component> list, Action<Component> step)
    {
        if (list.Count == 0)
            return;
        currentPass.AddRange(list);
        foreach (var component in currentPass)
            if (component.isLive)
                CallGuarded(component, step);
        currentPass.Clear();
    }

    /// <summary>
    /// Calls a part of the app and logs its exception, so that a failure in one part doesn't end the whole app.
    /// </summary>
    internal static void CallGuarded<T>(T target, Action<T> action) where T : notnull
    {
        try
        {
            action(target);
        }
        catch (Exception e)
        {
            var name = target switch
            {
                SceneObject o => o.Path,
                Component component => $"{component.Object.Path}/{component.GetType().Name}",
                _ => target.GetType().Name,
            };
            Log.Error($"{name} failed: {e}");
        }
    }

    /// <summary>Updates the sizes and positions of all objects that need a new layout.</summary>
    public void Layout()
    {
        for (var round = 0; Root.LayoutDirty && round < 4; round++)
            Root.Place(new Vector2(Root.Width, Height));
    }

    /// <summary>Causes the whole screen to be drawn again.</summary>
    public void DamageAll()
    {
        damage.Clear();
        damage.Add(new SKRect(-Width / 2, -Height / 2, Width / 2, Height / 2));
    }

    /// <summary>Records the area of an object's old picture. <see cref="TakeDamage"/> adds the area of the new one.</summary>
    internal void RecordChange(SceneObject o)
    {
        if (o.IsChangeRecorded)
            return;
        o.IsChangeRecorded = true;
        changedObjects.Add(o);
        if (o.IsActive && !o.TreeBounds.IsEmpty)
            AddDamage(o, o.TreeBounds);
    }

    /// <summary>Records that only this area of an object changes, in the object's own space.</summary>
    internal void RecordPartChange(SceneObject o, SKRect area)
    {
        if (!o.IsChangeRecorded && o.IsActive)
            AddDamage(o, area);
    }

    void AddDamage(SceneObject o, SKRect area)
    {
        // Parts outside of a clipping ancestor are invisible.
        for (var p = o; p != null; p = p.Parent)
        {
            if (p != o)
                area = p.ClipBounds(area);
            if (area.Width <= 0 || area.Height <= 0)
                return;
            area = Geometry.Transform(area, p.LocalMatrix);
        }
        damage.Add(area);
    }

    /// <summary>Whether anything has changed since the last picture.</summary>
    public bool IsChanged => damage.Count > 0 || changedObjects.Count > 0;

    /// <summary>
    /// Moves the changed areas to a list of at most 6 rectangles that don't overlap, in the root's space, y down.
    /// </summary>
    internal void TakeDamage(List<SKRect> result)
    {
        foreach (var o in changedObjects)
        {
            o.IsChangeRecorded = false;
            if (o.IsActive)
            {
                var area = o.Bounds();
                if (!area.IsEmpty)
                    AddDamage(o, area);
            }
        }
        changedObjects.Clear();

        result.Clear();
        var screen = new SKRect(-Width / 2, -Height / 2, Width / 2, Height / 2);
        foreach (var area in damage)
        {
            if (!Geometry.Overlaps(area, screen))
                continue;
            result.Add(SKRect.Intersect(area, screen));
            Merge(result);
        }
        damage.Clear();
    }

    /// <summary>
    /// Merges the last area with areas that overlap it or are close to it.
    /// If there are too many areas, distant areas are merged, too.
    /// </summary>
    static void Merge(List<SKRect> areas)
    {
        const int maxAreas = 6;
        for (var i = areas.Count - 2; i >= 0; i--)
        {
            var last = areas[^1];
            var other = areas[i];
            var union = SKRect.Union(last, other);
            if (areas.Count <= maxAreas
                && !Geometry.Overlaps(last, other)
                && AreaOf(union) > 1.3f * (AreaOf(last) + AreaOf(other)))
            {
                continue;
            }
            areas.RemoveAt(i);
            areas[^1] = union;
            i = areas.Count - 1;
        }

        static float AreaOf(SKRect r) => r.Width * r.Height;
    }
}

/// <summary>An object with a text in the language of the interface.</summary>
public interface ILocalised
{
    void RefreshText();
}
