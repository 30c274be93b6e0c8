using System.Numerics;

namespace Frolix.Engine;

/// <summary>Measures how a tablet or gamepad is held, and makes it vibrate.</summary>
public interface IMotion : IDisposable
{
    /// <summary>
    /// Searches for devices on a worker thread.
    /// Call this again to find new devices. <see cref="Gravity"/> is null until a device is found.
    /// </summary>
    void Open();

    /// <summary>
    /// The direction of gravity in g, as a phone at the player's forehead measures it:
    /// y is -1 if the phone is upright, z is 1 if it faces down and -1 if it faces up. Null if no device measures it.
    /// </summary>
    Vector3? Gravity { get; }

    bool CanRumble { get; }

    /// <summary>Vibrates if a device can. If none is open, this searches for one first.</summary>
    void Rumble(int milliseconds);
}

/// <summary>For devices without motion sensors.</summary>
public sealed class NoMotion : IMotion
{
    public void Open() { }

    public Vector3? Gravity => null;

    public bool CanRumble => false;

    public void Rumble(int milliseconds) { }

    public void Dispose() { }
}
