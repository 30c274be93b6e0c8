using System.Collections;
using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

public static partial class JUtils
{
    /// <summary>Puts a new object under a parent, in its own natural place, and returns it.</summary>
    public static T InstantiateTo<T>(SceneObject parent, T child, bool setActive = true) where T : SceneObject
    {
        child.Active = setActive;
        SetParentAndResetLocalTransform(parent, child, b_setRotation: true, b_setScale: true);
        return child;
    }

    /// <summary>Moves an object under another parent, to that one's middle or, for a widget, to where its anchor hangs it.</summary>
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

    /// <summary>Puts an object where another one is seen, without taking it out of its own parent.</summary>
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

    /// <summary>Ends all motion of a scrolled panel and shows its beginning again.</summary>
    public static void ResetScroll(Panel panel)
    {
        panel.Get<PanelSpring>()?.Destroy();
        if (panel is ScrollView view)
            view.ScrollTo(Vector2.Zero, animated: false);
        panel.Scroll(panel.ClipOffset);
    }

    /// <summary>The same a frame later, when new content has found its place. Start it as a routine.</summary>
    public static IEnumerator ResetScrollNextFrame(Panel panel)
    {
        yield return null;
        ResetScroll(panel);
    }

    /// <summary>
    /// Moves a clipped panel's content this far from where it lies unscrolled, y up: to show what is further down
    /// or to the right, up or to the left. Nothing holds it at the content's edges;
    /// see <see cref="ScrollView.ScrollTo(SceneObject, bool)"/> for that.
    /// </summary>
    /// <returns>The motion, to hear of its end; null when immediate.</returns>
    public static PanelSpring? ScrollTo(Panel panel, Vector2 pos, bool immediate, float strength = 8)
    {
        if (!immediate)
            return PanelSpring.Begin(panel, -pos, strength);
        panel.Get<PanelSpring>()?.Destroy();
        panel.Scroll(panel.ClipOffset + pos);
        return null;
    }

    /// <summary>Gives a picture the width that its height and its image ask for.</summary>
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
