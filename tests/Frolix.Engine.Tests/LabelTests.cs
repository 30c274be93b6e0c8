namespace Frolix.Engine.Tests;

public sealed class LabelTests
{
    [Fact]
    public void Arguments_are_shown_as_they_are()
    {
        var folder = Directory.CreateTempSubdirectory("frolix-").FullName;
        try
        {
            using var platform = new Platform(new SteppedTime(), folder) { Texts = _ => "$2, $1 and $3" };
            using var _ = platform.Enter();
            Assert.Equal("8, $2 and $3", new Label("key") { Arguments = ["$2", 8] }.Text);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }
}
