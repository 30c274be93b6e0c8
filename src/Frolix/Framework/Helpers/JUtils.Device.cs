using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>What a phone can do. Gamepads vibrate in its place; where a desktop has nothing like it, the places that ask stay and nothing happens.</summary>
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

    /// <summary>Gives the speaker back to ordinary playback after a call.</summary>
    public static void SetAmbient()
    {
    }

    /// <summary>Turns the screen to landscape.</summary>
    public static void ResetOrientationToLeft()
    {
    }
}
