using System.Numerics;

namespace Frolix.Engine;

/// <summary>How a tablet or gamepad is held, and its vibration.</summary>
public interface IMotion : IDisposable
{
    /// <summary>Looks for devices, on a worker; those that came since the last time are found too. Before it nothing is felt.</summary>
    void Open();

    /// <summary>
    /// The pull of gravity as a phone at the forehead reports it, in g:
    /// y is -1 upright, z is 1 face down and -1 face up. Null while no device can tell.
    /// </summary>
    Vector3? Gravity { get; }

    bool CanRumble { get; }

    /// <summary>Vibrates, where something can; opens it first if need be.</summary>
    void Rumble(int milliseconds);
}

/// <summary>What a machine without such devices has.</summary>
public sealed class NoMotion : IMotion
{
    public void Open() { }

    public Vector3? Gravity => null;

    public bool CanRumble => false;

    public void Rumble(int milliseconds) { }

    public void Dispose() { }
}
