using Frolix.Devtools;
using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Samples.Tests;

public sealed class CodeUpdatesTests
{
    [Theory]
    [InlineData("Dev/sounds")]
    [InlineData("History_List/some")]
    public void A_sample_is_the_same_after_its_code_was_replaced(string name)
    {
        var options = new StartOptions { Language = "english", Sample = name };
        using var stage = new Stage(new App(), options);
        stage.Run(3);
        var texts = stage.Texts().ToArray();
        Assert.NotEmpty(texts);

        CodeUpdates.ReopenSample(stage.Platform, options);
        CodeUpdates.UpdateApplication(null);
        stage.Run(3);
        Assert.Equal(texts, stage.Texts());
        Assert.Empty(stage.Errors);
    }
}
