using System.Numerics;

namespace Frolix.Engine;

/// <summary>Finds the widget at a point of the scene.</summary>
public sealed partial class InputState
{
    /// <summary>The topmost touchable widget at a point of the scene. Null if there is none.</summary>
    public static Widget? Find(Scene scene, Vector2 position) =>
        Find(scene.Root, new Vector2(position.X, -position.Y), static w => w.Touchable);

    /// <summary>
    /// The topmost drop target at a point that accepts the item.
    /// Null if there is none, or if another touchable widget covers it.
    /// </summary>
    public static DropTarget? FindTarget(Scene scene, Vector2 position, DragItem item)
    {
        var top = Find(
            scene.Root, new Vector2(position.X, -position.Y),
            w => w != item && (w.Touchable || w.Get<DropTarget>() != null));
        for (SceneObject? o = top; o != null; o = o.Parent)
            if (o.Get<DropTarget>() is { IsLive: true } target && target.Accepts(item))
                return target;
        return null;
    }

    /// <summary>
    /// Whether a widget that fills the window covers this object, for example a dialog or another screen.
    /// The object then gets no input from pointers or keys.
    /// </summary>
    public static bool IsCovered(SceneObject o)
    {
        for (; o.Parent is { } parent; o = parent)
            for (var i = parent.Children.Count - 1; parent.Children[i] != o; i--)
                if (FindCover(parent.Children[i]) != null)
                    return true;
        return false;
    }

    /// <summary>The topmost touchable widget that fills the window.</summary>
    static Widget? FindCover(SceneObject o)
    {
        if (!o.Active || !o.Visible || o.Alpha <= 0)
            return null;
        for (var i = o.Children.Count - 1; i >= 0; i--)
            if (FindCover(o.Children[i]) is { } found)
                return found;
        return o is Widget { Touchable: true } widget && FillsWindow(widget) ? widget : null;
    }

    static bool FillsWindow(Widget widget)
    {
        // The widget may still be moving into the window, so it needn't reach the edges exactly.
        const float edge = 50;
        var corner = new Vector2(widget.Scene!.Width, Scene.Height) / 2 - new Vector2(edge);
        return Reaches(corner) && Reaches(-corner);

        bool Reaches(Vector2 point)
        {
            var localPoint = widget.FromWorld(point);
            return widget.Contains(new Vector2(localPoint.X, -localPoint.Y) + widget.Size / 2);
        }
    }

    static Widget? Find(SceneObject o, Vector2 position, Func<Widget, bool> isMatch)
    {
        if (!o.Active || !o.Visible || o.Alpha <= 0 || !o.ToLocal(ref position))
            return null;
        var widget = o as Widget;
        var local = widget == null ? position : position + widget.Size / 2;
        if (widget is not { ShieldsChildren: true } && (widget?.Clip is not { } clip || clip.Contains(local.X, local.Y)))
            for (var i = o.Children.Count - 1; i >= 0; i--)
                if (Find(o.Children[i], position, isMatch) is { } found)
                    return found;
        return widget != null && isMatch(widget) && widget.Contains(local) ? widget : null;
    }

    static bool IsWithin(SceneObject? o, Widget widget)
    {
        for (; o != null; o = o.Parent)
            if (o == widget)
                return true;
        return false;
    }
}
