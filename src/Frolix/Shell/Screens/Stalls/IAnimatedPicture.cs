namespace Frolix.Shell;

/// <summary>A stall's picture that can move for a few seconds.</summary>
interface IAnimatedPicture
{
    /// <summary>Puts it back to how it looks between two plays.</summary>
    void Reset();

    /// <summary>Plays once, to its end.</summary>
    /// <returns>How long that takes, in seconds.</returns>
    float Play();
}
