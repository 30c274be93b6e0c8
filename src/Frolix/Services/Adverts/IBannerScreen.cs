namespace Frolix.Services;

/// <summary>A screen on which it depends on what it shows whether a banner may be there.</summary>
public interface IBannerScreen
{
    bool WantsBanner { get; }

    /// <summary>Whether it gets smaller beside a banner; what somebody draws on stays as it is.</summary>
    bool ShrinksForBanner => true;
}
