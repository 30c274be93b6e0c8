namespace Frolix.Services;

/// <summary>A screen that allows a banner only in some situations.</summary>
public interface IBannerScreen
{
    bool WantsBanner { get; }

    /// <summary>Whether the screen shrinks to make room for a banner. Canvases keep their size.</summary>
    bool ShrinksForBanner => true;
}
