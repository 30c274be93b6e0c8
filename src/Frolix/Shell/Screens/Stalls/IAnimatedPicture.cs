namespace Frolix.Shell;

/// <summary>A stall's picture that can move for a few seconds.</summary>
interface IAnimatedPicture
{
    /// <summary>Returns to the state between two animations.</summary>
    void Reset();

    /// <summary>Plays the animation once.</summary>
    /// <returns>How many seconds the animation takes.</returns>
    float Play();
}
