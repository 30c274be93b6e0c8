namespace Frolix.Shell;

/// <summary>A stall's picture that moves while the chooser is shown.</summary>
interface ILivingPicture
{
    /// <summary>Called whenever the chooser begins to show; starts anew.</summary>
    void Begin();

    /// <summary>Called when it begins to hide.</summary>
    void End();
}
