using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>Changes a widget's colour. Can also change its blend colour and its gamma.</summary>
public sealed class TweenColor : UITweener
{
    public bool b_tweenBase = true;
    public bool b_tweenBlend, b_tweenGamma;
    public SKColor from = SKColors.White, to = SKColors.White;
    public SKColor from_blend, to_blend;
    public float from_gamma = 1, to_gamma = 1;

    protected override TweenedProperties ChangedProperties =>
        (b_tweenBase ? TweenedProperties.Colour : 0)
        | (b_tweenBlend ? TweenedProperties.Blend : 0)
        | (b_tweenGamma ? TweenedProperties.Gamma : 0);

    protected override void OnUpdate(float factor, bool isFinished)
    {
        factor = Math.Clamp(factor, 0, 1);
        if (b_tweenBase && CanChange(TweenedProperties.Colour) && Object is ITinted tinted)
            tinted.Colour = Colours.Mix(from, to, factor);
        if (Object is not Widget widget)
            return;
        if (b_tweenBlend && CanChange(TweenedProperties.Blend))
            widget.BlendColor = Colours.Mix(from_blend, to_blend, factor);
        if (b_tweenGamma && CanChange(TweenedProperties.Gamma))
            widget.GammaCorrection = from_gamma + (to_gamma - from_gamma) * factor;
    }

    public static TweenColor Begin(Widget target, float duration, SKColor color) =>
        Begin(target, duration, b_tweenBase: true, color, b_tweenBlend: false, b_tweenGamma: false, SKColor.Empty, gamma: 1);

    /// <summary>Changes the widget from its current look to these values.</summary>
    public static TweenColor Begin(
        Widget target, float duration,
        bool b_tweenBase, SKColor color,
        bool b_tweenBlend, bool b_tweenGamma, SKColor blend, float gamma)
    {
        var tween = Begin<TweenColor>(target, duration);
        tween.b_tweenBase = b_tweenBase;
        tween.from = (target as ITinted)?.Colour ?? color;
        tween.to = color;
        tween.b_tweenBlend = b_tweenBlend;
        tween.from_blend = target.BlendColor;
        tween.to_blend = blend;
        tween.b_tweenGamma = b_tweenGamma;
        tween.from_gamma = target.GammaCorrection;
        tween.to_gamma = gamma;
        tween.FinishIfInstant();
        return tween;
    }
}
