using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>Lets a gamepad or another haptic device vibrate.</summary>
public static partial class JUtils
{
    public static bool SupportsHapticVibration => Platform.Current.Motion.CanRumble;

    public static void Vibrate() => Vibrate(50);

    public static void Vibrate_Strong() => Vibrate(75);

    public static void Vibrate_Long() => Vibrate(300);

    public static void Vibrate(long milliseconds) => Platform.Current.Motion.Rumble((int)milliseconds);

    /// <summary>
    /// Called when a voice call ends. Does nothing, because calls and other sounds use the same loudspeakers.
    /// </summary>
    public static void SetAmbient()
    {
    }

    /// <summary>Does nothing, because the window is never rotated.</summary>
    public static void ResetOrientationToLeft()
    {
    }
}
