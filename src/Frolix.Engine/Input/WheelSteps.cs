namespace Frolix.Engine;

/// <summary>For what moves by whole steps: a touchpad tells of a notch in many small parts, which are added up here.</summary>
public struct WheelSteps
{
    float rest;

    /// <summary>The whole notches that have come together; 0 while there is only a part of one.</summary>
    public int Add(float notches)
    {
        if (notches * rest < 0)
            rest = 0;
        rest += notches;
        // Ten tenths may be a little less than one.
        var whole = (int)(rest * 1.001f);
        rest -= whole;
        return whole;
    }
}
