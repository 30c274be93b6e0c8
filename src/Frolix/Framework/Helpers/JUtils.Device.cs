using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>Lets a gamepad or another haptic device vibrate, unless the player has switched that off.</summary>
public static partial class JUtils
{
    public static bool SupportsHapticVibration => Platform.Current.Motion.CanRumble;

    /// <summary>What the player chose while the settings still had a switch for vibrations. Null if they never used it.</summary>
    public static bool? VibrationChoice => Preferences.GetInt("vib_chosen") == 1 ? Preferences.GetInt("vib") != 1 : null;

    public static void Vibrate() => Vibrate(50);

    public static void Vibrate_Strong() => Vibrate(75);

    public static void Vibrate_Long() => Vibrate(300);

    public static void Vibrate(long milliseconds)
    {
        if (VibrationChoice != false)
            Platform.Current.Motion.Rumble((int)milliseconds);
    }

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
