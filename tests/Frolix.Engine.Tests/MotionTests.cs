/*
 * Tests tilt and vibration of a gamepad without real hardware, by way of a virtual one that SDL
 * treats like a connected device. The hint is set before SDL starts, and the pad is attached
 * before SdlMotion opens, so that it is there to be found. The test sends acceleration values in
 * and reads them back as gravity. In the other direction, SDL calls Rumble, which leaves the
 * strength in a static field that the test polls.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Frolix.Engine.Tests;

public sealed unsafe class MotionTests
{
    /// <summary>
    /// The callback may run on another thread than the test that waits for this value, so it is
    /// volatile.
    /// </summary>
    static volatile int rumbleStrength;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static SDLBool Rumble(nint state, ushort low, ushort high)
    {
        // Keeps the largest strength, because a later call with 0, which ends the vibration, would
        // otherwise hide it from the waiting test.
        rumbleStrength = Math.Max(rumbleStrength, low);
        return true;
    }

    /// <summary>
    /// There is nothing to switch on, but SDL must hear of success to regard the sensor as enabled.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static SDLBool EnableSensors(nint state, SDLBool enabled) => true;

    /// <summary>Creates a virtual gamepad, which exists only in SDL.</summary>
    static SDL_Joystick* AttachGamepad()
    {
        var sensor = new SDL_VirtualJoystickSensorDesc { type = SDL_SensorType.SDL_SENSOR_ACCEL, rate = 100 };
        // The version is the size of the structure, by which SDL recognises its layout.
        var pad = new SDL_VirtualJoystickDesc
        {
            version = (uint)sizeof(SDL_VirtualJoystickDesc),
            type = (ushort)SDL_JoystickType.SDL_JOYSTICK_TYPE_GAMEPAD,
            naxes = 6, nbuttons = 15, nsensors = 1, sensors = &sensor,
            Rumble = &Rumble, SetSensorsEnabled = &EnableSensors,
        };
        var id = SDL_AttachVirtualJoystick(&pad);
        Assert.True(id != 0, SDL_GetError());
        return SDL_OpenJoystick(id);
    }

    [Fact]
    public void A_gamepad_reports_its_tilt_and_vibrates()
    {
        // Ignores real gamepads, because SDL would choose them first.
        SDL_SetHint(SDL_HINT_GAMECONTROLLER_IGNORE_DEVICES_EXCEPT, "0xFFFF/0xFFFF");
        Assert.True(SDL_Init(SDL_InitFlags.SDL_INIT_GAMEPAD), SDL_GetError());

        var pad = AttachGamepad();
        using var motion = new SdlMotion();
        Assert.Null(motion.Gravity);
        motion.Open();

        // The gamepad's front edge points down.
        var acceleration = stackalloc float[] { 0, 5, 8 };
        Vector3? gravity = null;
        // Sends the values again in each round, because a reading may take a while to arrive. A
        // missing reading or one without tilt doesn't count, and after 12,000 rounds of 10 ms the
        // test gives up.
        for (var tries = 0; gravity is null or { Y: 0 } && tries < 12_000; tries++)
        {
            SDL_SendJoystickVirtualSensorData(pad, SDL_SensorType.SDL_SENSOR_ACCEL, 0, acceleration, 3);
            gravity = motion.Gravity;
            Thread.Sleep(10);
        }
        // Gravity is measured in multiples of 9.80665 m/s², with the sign of Y turned round: 5 /
        // 9.80665 is .51 and 8 / 9.80665 is .82.
        Assert.Equal((-.51f, .82f), (MathF.Round(gravity!.Value.Y, 2), MathF.Round(gravity.Value.Z, 2)));

        Assert.True(motion.CanRumble);
        motion.Rumble(50);
        Assert.True(SpinWait.SpinUntil(() => rumbleStrength > 0, 120_000));
        SDL_CloseJoystick(pad);
    }
}
