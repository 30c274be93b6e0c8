using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>
/// Lets one stall after another come to life, with a pause in between. More than one at a time would be no help in choosing.
/// </summary>
sealed class StallAnimator(IReadOnlyList<IAnimatedPicture> pictures) : Component
{
    const float FirstDelay = 1, MinPause = 1.5f, MaxPause = 3;

    float playDelay;
    IAnimatedPicture? lastPicture;

    /// <summary>Everything stands still, and the first one plays soon.</summary>
    public void Begin()
    {
        foreach (var picture in pictures)
            picture.Reset();
        playDelay = FirstDelay;
    }

    protected override void OnStep()
    {
        // Under another view nobody would see it.
        if (user.menu.currentViewEnum != UIView.ChooseGame)
            return;
        playDelay -= Clocks.UnscaledDelta;
        if (playDelay > 0)
            return;

        // Stalls that are turned round have no picture.
        var next = pictures.Where(p => p != lastPicture && ((Widget)p).IsActive).ToArray();
        if (next.Length > 0)
            lastPicture = next[JUtils.Random.Next(0, next.Length)];
        if (lastPicture == null)
            return;
        playDelay = lastPicture.Play() + JUtils.Random.Next(MinPause, MaxPause);
    }
}
