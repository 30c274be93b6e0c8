using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>Lets players feel what happens: a gamepad or a haptic device rumbles, where there is one and they want it.</summary>
public static partial class JUtils
{
    public static bool SupportsHapticVibration => Platform.Current.Motion.CanRumble;

    /// <summary>Whether the user wants to feel it; null until they have said so.</summary>
    public static bool? VibrationChoice => Preferences.GetInt("vib_chosen") == 1 ? Preferences.GetInt("vib") != 1 : null;

    public static void Vibrate() => Vibrate(50);

    public static void Vibrate_Strong() => Vibrate(75);

    public static void Vibrate_Long() => Vibrate(300);

    public static void Vibrate(long milliseconds)
    {
        if (VibrationChoice != false)
            Platform.Current.Motion.Rumble((int)milliseconds);
    }

    /// <summary>Called when a call has ended. Does nothing: calls and other sounds share the loudspeakers.</summary>
    public static void SetAmbient()
    {
    }

    /// <summary>Does nothing: the window is never turned.</summary>
    public static void ResetOrientationToLeft()
    {
    }
}
