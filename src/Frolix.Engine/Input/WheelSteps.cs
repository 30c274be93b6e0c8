namespace Frolix.Engine;

/// <summary>
/// Counts the whole notches of a wheel. A touchpad reports a notch in many small parts, which are added up here.
/// </summary>
public struct WheelSteps
{
    float remainder;

    /// <summary>Adds a movement of the wheel, and returns the number of whole notches since the last one.</summary>
    public int Add(float notches)
    {
        if (notches * remainder < 0)
            remainder = 0;
        remainder += notches;
        // Ten tenths may add up to slightly less than one.
        var whole = (int)(remainder * 1.001f);
        remainder -= whole;
        return whole;
    }
}
