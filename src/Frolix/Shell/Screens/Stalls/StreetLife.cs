using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>
/// Lets one stall after another come to life, with a pause in between. More than one at a time would be no help in choosing.
/// </summary>
sealed class StreetLife(IReadOnlyList<ILivingPicture> pictures) : Component
{
    const float Arrival = 1, LeastPause = 1.5f, MostPause = 3;

    float wait;
    ILivingPicture? last;

    /// <summary>Everything stands still, and the first one plays soon.</summary>
    public void Begin()
    {
        foreach (var picture in pictures)
            picture.Rest();
        wait = Arrival;
    }

    protected override void OnStep()
    {
        // Under another view nobody would see it.
        if (user.menu.currentViewEnum != UIView.ChooseGame)
            return;
        wait -= Clocks.UnscaledDelta;
        if (wait > 0)
            return;

        // Stalls that are turned round have no picture.
        var next = pictures.Where(p => p != last && ((Widget)p).IsActive).ToArray();
        if (next.Length > 0)
            last = next[JUtils.Random.Next(0, next.Length)];
        if (last == null)
            return;
        wait = last.Play() + JUtils.Random.Next(LeastPause, MostPause);
    }
}
