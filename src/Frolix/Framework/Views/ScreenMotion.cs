using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// The default motion of screens. When two screens change places, the upper one fades and the lower one stays as it is.
/// Everything that both have in common seems to stay in place this way.
/// Only the new content and the awning move. The old texts are nearly gone when the new ones appear.
/// </summary>
abstract class ScreenMotion : UITweener
{
    /// <summary>
    /// Seconds after which the old screen's texts are gone, and after which the new screen's texts begin to appear.
    /// </summary>
    protected const float TextsOutTime = .07f, TextsInDelay = .05f;

    /// <summary>
    /// Finds a full screen above this one that is moving in, or one that is moving out. Null if there is none.
    /// </summary>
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

    /// <summary>Whether this is a full screen above another screen that stays visible below it.</summary>
    protected bool CoversOther =>
        Object is StagePanel
        && Object.Parent is { Parent: { } layer } holder
        && layer.Children
            .TakeWhile(o => o != holder)
            .Any(o => o.Get<GenericMenuViewComponent>() is { isShowing: true, go_root.Active: true });

    /// <summary>Whether no other screen is visible, for example when the app starts.</summary>
    protected bool IsAlone =>
        Object.Parent!.Parent is not { } layer
        || !layer.Children.Any(o => o != Object.Parent && o.Get<GenericMenuViewComponent>()?.go_root?.Active == true);
}

sealed class ScreenEntrance : ScreenMotion
{
    /// <summary>Nearly invisible, but drawn, so that pictures and texts are created before the motion starts.</summary>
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
            // No other screen hides the first frame, so the awning must still be at its start.
            if (IsAlone)
                (Object as StagePanel)?.Top?.DropAwning();
            duration = isUncovered ? Motion.SceneOut : Motion.Move;
        }

        var time = factor * duration;
        var fadeTime = coversOther ? TextsOutTime : Motion.Quick;
        Object.Alpha = fadesIn ? Math.Clamp(time / fadeTime, MinAlpha, 1) : 1;
        if (Object is StagePanel own)
            own.TextAlpha = !fadesIn && !isUncovered
                ? 1
                : Math.Clamp((time - TextsInDelay) / (Motion.Quick - TextsInDelay), MinAlpha, 1);

        var shift = startOffset * (1 - Ease.Out(factor));
        if (Object is StagePanel screen)
        {
            screen.ContentPanel.Shift = shift;
        }
        else
        {
            // A child that fills the screen, such as a dimmer, stays in place. Otherwise there would be a gap at its edge.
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
            // The screen may still be fading in.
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
