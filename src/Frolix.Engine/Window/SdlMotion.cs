using System.Numerics;
using SDL;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>The sensors of the first gamepad and of a tablet. Finding them can be slow, so a worker thread does it.</summary>
public sealed unsafe class SdlMotion : IMotion
{
    const SDL_InitFlags Subsystems =
        SDL_InitFlags.SDL_INIT_GAMEPAD | SDL_InitFlags.SDL_INIT_SENSOR | SDL_InitFlags.SDL_INIT_HAPTIC;
    const float StandardGravity = 9.80665f;

    readonly Lock gate = new();
    bool isInitialised, isDisposed;
    SDL_Gamepad* pad;
    SDL_Sensor* sensor;
    SDL_Haptic* haptic;

    public void Open() => Task.Run(() =>
    {
        lock (gate)
            FindDevices();
    });

    public bool CanRumble => pad != null || haptic != null;

    public Vector3? Gravity
    {
        get
        {
            if (pad == null && sensor == null)
                return null;
            // A worker thread has the lock while it searches for devices.
            if (!gate.TryEnter())
                return null;
            try
            {
                var acceleration = stackalloc float[3];
                SDL_UpdateGamepads();
                if (pad != null && SDL_GetGamepadSensorData(pad, SDL_SensorType.SDL_SENSOR_ACCEL, acceleration, 3))
                {
                    // A gamepad faces its player, but a phone at the forehead faces the others, so z has the opposite sign.
                    return new Vector3(-acceleration[0], -acceleration[1], acceleration[2]) / StandardGravity;
                }

                SDL_UpdateSensors();
                if (sensor == null || !SDL_GetSensorData(sensor, acceleration, 3))
                    return null;
                var (x, y) = RotateToScreen(acceleration[0], acceleration[1]);
                return new Vector3(x, y, acceleration[2]) / -StandardGravity;
            }
            finally
            {
                gate.Exit();
            }
        }
    }

    public void Rumble(int milliseconds) => Task.Run(() =>
    {
        lock (gate)
        {
            if (!CanRumble)
                FindDevices();
            const ushort lowFrequencyStrength = 0x9000, highFrequencyStrength = 0xC000;
            if (pad != null)
                SDL_RumbleGamepad(pad, lowFrequencyStrength, highFrequencyStrength, (uint)milliseconds);
            else if (haptic != null)
                SDL_PlayHapticRumble(haptic, .7f, (uint)milliseconds);
        }
    });

    void FindDevices()
    {
        if (isDisposed)
            return;
        if (!isInitialised)
        {
            SDL_SetHint("SDL_JOYSTICK_THREAD", "1");
            if (!SDL_InitSubSystem(Subsystems))
            {
                Log.Info($"No gamepads or sensors: {SDL_GetError()}");
                return;
            }
            isInitialised = true;
            // These events would wake the app a thousand times a second.
            SDL_SetJoystickEventsEnabled(false);
            SDL_SetGamepadEventsEnabled(false);
            SDL_SetEventEnabled((uint)SDL_EventType.SDL_EVENT_SENSOR_UPDATE, false);
        }

        SDL_UpdateGamepads();
        if (pad != null && !SDL_GamepadConnected(pad))
        {
            SDL_CloseGamepad(pad);
            pad = null;
        }
        using (var pads = SDL_GetGamepads())
            if (pad == null && pads is { Count: > 0 })
                pad = SDL_OpenGamepad(pads[0]);
        if (pad != null)
            SDL_SetGamepadSensorEnabled(pad, SDL_SensorType.SDL_SENSOR_ACCEL, true);

        using (var sensors = SDL_GetSensors())
            for (var i = 0; i < sensors?.Count && sensor == null; i++)
                if (SDL_GetSensorTypeForID(sensors[i]) == SDL_SensorType.SDL_SENSOR_ACCEL)
                    sensor = SDL_OpenSensor(sensors[i]);

        using var haptics = SDL_GetHaptics();
        if (pad == null && haptic == null && haptics is { Count: > 0 })
        {
            haptic = SDL_OpenHaptic(haptics[0]);
            if (haptic != null && !SDL_InitHapticRumble(haptic))
            {
                SDL_CloseHaptic(haptic);
                haptic = null;
            }
        }
    }

    /// <summary>
    /// Rotates the sensor's axes like the picture on the screen.
    /// The sensor always measures along the sides of the tablet.
    /// </summary>
    static (float X, float Y) RotateToScreen(float x, float y)
    {
        var display = SDL_GetPrimaryDisplay();
        var current = QuarterTurnsOf(SDL_GetCurrentDisplayOrientation(display));
        var natural = QuarterTurnsOf(SDL_GetNaturalDisplayOrientation(display));
        return ((current - natural) & 3) switch
        {
            1 => (-y, x),
            2 => (-x, -y),
            3 => (y, -x),
            _ => (x, y),
        };

        static int QuarterTurnsOf(SDL_DisplayOrientation orientation) => orientation switch
        {
            SDL_DisplayOrientation.SDL_ORIENTATION_LANDSCAPE => 1,
            SDL_DisplayOrientation.SDL_ORIENTATION_PORTRAIT_FLIPPED => 2,
            SDL_DisplayOrientation.SDL_ORIENTATION_LANDSCAPE_FLIPPED => 3,
            _ => 0,
        };
    }

    public void Dispose()
    {
        lock (gate)
        {
            isDisposed = true;
            if (!isInitialised)
                return;

            if (pad != null)
                SDL_CloseGamepad(pad);
            if (sensor != null)
                SDL_CloseSensor(sensor);
            if (haptic != null)
                SDL_CloseHaptic(haptic);
            pad = null;
            sensor = null;
            haptic = null;
            SDL_QuitSubSystem(Subsystems);
        }
    }
}
