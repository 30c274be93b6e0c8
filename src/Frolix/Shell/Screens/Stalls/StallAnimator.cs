using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>
/// Animates one stall after another, with pauses. Several animations at a time would make it harder to choose.
/// </summary>
sealed class StallAnimator(IReadOnlyList<IAnimatedPicture> pictures) : Component
{
    const float FirstDelay = 1, MinPause = 1.5f, MaxPause = 3;

    float playDelay;
    IAnimatedPicture? lastPicture;

    /// <summary>Resets all pictures. The first animation starts soon.</summary>
    public void Begin()
    {
        foreach (var picture in pictures)
            picture.Reset();
        playDelay = FirstDelay;
    }

    protected override void OnStep()
    {
        // The stalls don't move while another view covers them.
        if (user.menu.currentViewEnum != UIView.ChooseGame)
            return;
        playDelay -= Clocks.UnscaledDelta;
        if (playDelay > 0)
            return;

        // An open stall doesn't show its picture.
        var next = pictures.Where(p => p != lastPicture && ((Widget)p).IsActive).ToArray();
        if (next.Length > 0)
            lastPicture = next[JUtils.Random.Next(0, next.Length)];
        if (lastPicture == null)
            return;
        playDelay = lastPicture.Play() + JUtils.Random.Next(MinPause, MaxPause);
    }
}
