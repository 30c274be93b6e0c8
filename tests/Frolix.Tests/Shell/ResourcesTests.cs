using Frolix.Engine;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Tests.Shell;

/// <summary>All tests of the process share the pictures, so no other test may run at the same time.</summary>
[CollectionDefinition(nameof(ResourcesTests), DisableParallelization = true)]
[Collection(nameof(ResourcesTests))]
public sealed class ResourcesTests
{
    [Fact]
    public void Pictures_of_a_game_are_released_when_another_game_opens()
    {
        var loader = new ResourcesLoader();
        const string picture = "guide/tiles-1";
        loader.LoadNodes(UIView.RM_Main, [UIView.Title, UIView.ChooseGame]);
        Pictures.Image(picture, 10, 10, SKRect.Create(100, 100));
        loader.LoadNodes(UIView.RM_Lobby, [UIView.RM_Main]);
        Assert.True(Pictures.MemoryByName.ContainsKey(picture));
        Assert.False(loader.RequiresLoading(UIView.RM_Setting));

        loader.LoadNodes(UIView.MM_Lobby, [UIView.MM_Main]);
        Assert.False(Pictures.MemoryByName.ContainsKey(picture));
        Assert.True(loader.RequiresLoading(UIView.RM_Main));
        Assert.False(loader.RequiresLoading(UIView.MM_Playing));

        // The chooser leads to all games, so their pictures are painted again.
        loader.LoadNodes(UIView.ChooseGame, [UIView.RM_Main]);
        Assert.False(loader.RequiresLoading(UIView.RM_Main));
    }
}
