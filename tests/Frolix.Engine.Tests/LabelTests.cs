namespace Frolix.Engine.Tests;

public sealed class LabelTests
{
    [Fact]
    public void Arguments_are_shown_as_they_are_and_without_a_key_nothing_is()
    {
        var folder = Directory.CreateTempSubdirectory("frolix-").FullName;
        try
        {
            using var platform = new Platform(new SteppedTime(), folder) { Texts = _ => "$2, $1 and $3" };
            using var _ = platform.Enter();
            var label = new Label("key") { Arguments = ["$2", 8] };
            Assert.Equal("8, $2 and $3", label.Text);
            label.Key = "";
            Assert.Equal("", label.Text);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public void What_hangs_at_a_text_follows_its_letters_not_the_room_that_it_has()
    {
        var label = new Label { Text = "IIII", FontSize = 40 };
        label.PutIn(default, new(500, 100));
        Assert.Equal(new(-label.TextWidth / 2, 20), label.Corner(Anchor.TopLeft));
        label.Align = TextAlign.Right;
        Assert.Equal(new(250, 0), label.Corner(Anchor.Right));
        label.PutIn(default, new(label.TextWidth * .9f, 100));
        Assert.Equal(-18, label.Corner(Anchor.Bottom).Y, .01f);
    }
}
