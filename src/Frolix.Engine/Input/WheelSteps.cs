namespace Frolix.Engine;

/// <summary>For what moves by whole steps: a touchpad tells of a notch in many small parts, which are added up here.</summary>
public struct WheelSteps
{
    float remainder;

    /// <summary>The whole notches that have come together; 0 while there is only a part of one.</summary>
    public int Add(float notches)
    {
        if (notches * remainder < 0)
            remainder = 0;
        remainder += notches;
        // Ten tenths may be a little less than one.
        var whole = (int)(remainder * 1.001f);
        remainder -= whole;
        return whole;
    }
}
