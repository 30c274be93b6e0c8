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
    protected const float TextsOutTime = .07f, TextsInDelay = .05f;

    /// <summary>The screen that covers all, lies over this one and is coming in, or on its way out; null when there is none.</summary>
    protected GenericMenuViewComponent? FindScreenAbove(bool comingIn)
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
    protected bool CoversOther =>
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
    const float MinAlpha = .005f;

    bool isUncovered, fadesIn, coversOther;
    Vector2 startOffset;

    protected override void _OnPlay(bool forward) => (Object as StagePanel)?.Top?.DropAwning();

    protected override void OnUpdate(float factor, bool isFinished)
    {
        if (tweenFactor == 0)
        {
            var leaving = FindScreenAbove(comingIn: false);
            isUncovered = leaving != null;
            startOffset = leaving != null ? -leaving.ForwardOffset : Object.Parent!.Get<GenericMenuViewComponent>()!.EntryOffset;
            fadesIn = !isUncovered && !IsAlone;
            coversOther = CoversOther;
            duration = isUncovered ? Motion.SceneOut : Motion.Move;
        }

        var time = factor * duration;
        var fadeTime = coversOther ? TextsOutTime : Motion.Quick;
        Object.Alpha = fadesIn ? Math.Clamp(time / fadeTime, MinAlpha, 1) : 1;
        if (Object is StagePanel own)
            own.TextAlpha = !fadesIn && !isUncovered ? 1 : Math.Clamp((time - TextsInDelay) / (Motion.Quick - TextsInDelay), MinAlpha, 1);

        var shift = startOffset * (1 - Ease.Out(factor));
        if (Object is StagePanel screen)
        {
            screen.ContentPanel.Shift = shift;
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
    bool isCovered;
    float startAlpha;

    protected override void OnUpdate(float factor, bool isFinished)
    {
        if (tweenFactor == 0)
        {
            isCovered = FindScreenAbove(comingIn: true) != null;
            // It may leave while it is still coming in.
            startAlpha = Object.Alpha;
        }

        Object.Alpha = isCovered ? startAlpha : startAlpha * (1 - factor);
        var textAlpha = Math.Clamp(1 - factor * duration / TextsOutTime, 0, 1);
        if (Object is StagePanel old)
            old.TextAlpha = textAlpha;
        else
            Object.TemporaryAlpha = isCovered ? textAlpha : 1;
    }
}
