using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// The usual way of screens: of two that change places, the upper one fades and the lower one stays as it is,
/// so that what both have in common seems to stand still. Only the content that comes moves, and the awning.
/// What can be read on the one is gone before the other's comes.
/// </summary>
abstract class ScreenMotion : UITweener
{
    /// <summary>Seconds after which nothing of the old screen can be read, and from which on the new one's texts come in.</summary>
    protected const float Gone = .07f, Comes = .05f;

    /// <summary>The screen that covers all, lies over this one and is coming in, or on its way out; null when there is none.</summary>
    protected GenericMenuViewComponent? Above(bool comingIn)
    {
        var holder = Object.Parent!;
        if (holder.Parent is not { } layer)
            return null;
        for (var i = layer.Children.Count - 1; layer.Children[i] != holder; i--)
            if (layer.Children[i].Get<GenericMenuViewComponent>() is { go_root: StagePanel content } screen
                && screen.isShowing == comingIn
                && (comingIn || content.Active))
            {
                return screen;
            }
        return null;
    }

    /// <summary>Whether this one lies down over a screen that stays below it, with all that can be read there.</summary>
    protected bool Covers =>
        Object is StagePanel
        && Object.Parent is { Parent: { } layer } holder
        && layer.Children
            .TakeWhile(o => o != holder)
            .Any(o => o.Get<GenericMenuViewComponent>() is { isShowing: true, go_root.Active: true });

    /// <summary>Whether no other screen is to be seen, as at the start of the app.</summary>
    protected bool IsAlone =>
        Object.Parent!.Parent is not { } layer
        || !layer.Children.Any(o => o != Object.Parent && o.Get<GenericMenuViewComponent>()?.go_root?.Active == true);
}

sealed class ScreenEntrance : ScreenMotion
{
    /// <summary>Too faint to be seen, but drawn: pictures and texts are made before anything moves.</summary>
    const float Faint = .005f;

    bool revealed, fades, covers;
    Vector2 from;

    protected override void _OnPlay(bool forward) => (Object as StagePanel)?.Top?.Drop();

    protected override void OnUpdate(float factor, bool isFinished)
    {
        if (tweenFactor == 0)
        {
            var leaving = Above(comingIn: false);
            revealed = leaving != null;
            from = leaving != null ? -leaving.WayOn : Object.Parent!.Get<GenericMenuViewComponent>()!.EntersFrom;
            fades = !revealed && !IsAlone;
            covers = Covers;
            duration = revealed ? Motion.SceneOut : Motion.Move;
        }

        var time = factor * duration;
        var fadeTime = covers ? Gone : Motion.Quick;
        Object.Alpha = fades ? Math.Clamp(time / fadeTime, Faint, 1) : 1;
        if (Object is StagePanel own)
            own.Legible = !fades && !revealed ? 1 : Math.Clamp((time - Comes) / (Motion.Quick - Comes), Faint, 1);

        var shift = from * (1 - Ease.Out(factor));
        if (Object is StagePanel screen)
        {
            screen.Stage.Shift = shift;
        }
        else
        {
            // A dimmer over everything must not leave a gap.
            foreach (var child in Object.Children)
                if (child is Widget { Anchor: not Anchor.Fill })
                    child.Shift = shift;
        }
    }
}

sealed class ScreenExit : ScreenMotion
{
    bool covered;
    float start;

    protected override void OnUpdate(float factor, bool isFinished)
    {
        if (tweenFactor == 0)
        {
            covered = Above(comingIn: true) != null;
            // It may leave while it is still coming in.
            start = Object.Alpha;
        }

        Object.Alpha = covered ? start : start * (1 - factor);
        var legible = Math.Clamp(1 - factor * duration / Gone, 0, 1);
        if (Object is StagePanel old)
            old.Legible = legible;
        else
            Object.Remains = covered ? legible : 1;
    }
}
