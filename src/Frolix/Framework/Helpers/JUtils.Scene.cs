using System.Collections;
using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

public static partial class JUtils
{
    /// <summary>Adds a new object to a parent, at its default position, and returns it.</summary>
    public static T InstantiateTo<T>(SceneObject parent, T child, bool setActive = true) where T : SceneObject
    {
        child.Active = setActive;
        SetParentAndResetLocalTransform(parent, child, b_setRotation: true, b_setScale: true);
        return child;
    }

    /// <summary>
    /// Moves an object to another parent.
    /// It gets the parent's middle as its position. A widget gets the position of its anchor.
    /// </summary>
    public static void SetParentAndResetLocalTransform(SceneObject parent, SceneObject child, bool b_setRotation, bool b_setScale)
    {
        parent.Add(child);
        child.Position = Vector2.Zero;
        child.Shift = Vector2.Zero;
        if (child is Widget widget)
        {
            widget.X = 0;
            widget.Y = 0;
        }
        if (b_setRotation)
            child.Rotation = 0;
        if (b_setScale)
            child.Zoom = 1;
    }

    /// <summary>Moves an object to the position of another one on the screen. It keeps its parent.</summary>
    public static void ResetLocalTransform(SceneObject target, SceneObject child, bool b_setRotation, bool b_setScale)
    {
        child.Shift = Vector2.Zero;
        child.WorldPosition = target.WorldPosition;
        if (b_setRotation)
            child.Rotation = RotationOf(target) - RotationOf(child.Parent);
        if (b_setScale)
            child.Scale = ScaleOf(target) / ScaleOf(child.Parent);

        static float RotationOf(SceneObject? o) => SelfAndAncestors(o).Sum(above => above.Rotation);
        static Vector2 ScaleOf(SceneObject? o) => SelfAndAncestors(o).Aggregate(Vector2.One, (scale, above) => scale * above.Scale);
    }

    static IEnumerable<SceneObject> SelfAndAncestors(SceneObject? o)
    {
        for (; o != null; o = o.Parent)
            yield return o;
    }

    /// <summary>Stops a panel's scrolling and returns to the beginning of its content.</summary>
    public static void ResetScroll(Panel panel)
    {
        panel.Get<PanelSpring>()?.Destroy();
        if (panel is ScrollView view)
            view.ScrollTo(Vector2.Zero, animated: false);
        panel.Scroll(panel.ClipOffset);
    }

    /// <summary>
    /// Returns to the beginning of a panel's content one frame later, when new content has been laid out.
    /// Start it as a routine.
    /// </summary>
    public static IEnumerator ResetScrollNextFrame(Panel panel)
    {
        yield return null;
        ResetScroll(panel);
    }

    /// <summary>
    /// Scrolls a clipped panel's content to this offset from its unscrolled position, y up.
    /// A positive y shows content further down, and a negative x shows content further to the right.
    /// The content can go beyond its edges, unlike with <see cref="ScrollView.ScrollTo(SceneObject, bool)"/>.
    /// </summary>
    /// <returns>The animation. Null if immediate.</returns>
    public static PanelSpring? ScrollTo(Panel panel, Vector2 pos, bool immediate, float strength = 8)
    {
        if (!immediate)
            return PanelSpring.Begin(panel, -pos, strength);
        panel.Get<PanelSpring>()?.Destroy();
        panel.Scroll(panel.ClipOffset + pos);
        return null;
    }

    /// <summary>Sets a picture's width so that its image keeps its proportions.</summary>
    public static void SetTextureWidthByAspect(Texture tex)
    {
        if (tex.Image is { } image)
            tex.Width = MathF.Round(tex.Height / image.Height * image.Width);
    }

    public static void SetTextureHeightByAspect(Texture tex)
    {
        if (tex.Image is { } image)
            tex.Height = MathF.Round(tex.Width / image.Width * image.Height);
    }
}
