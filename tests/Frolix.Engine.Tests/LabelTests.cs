/*
 * Checks how a label fills arguments into its looked-up text, and where the corners of its text
 * lie when the label is larger or narrower than that text.
 */
namespace Frolix.Engine.Tests;

public sealed class LabelTests
{
    [Fact]
    public void Arguments_are_shown_unchanged_and_a_label_without_a_key_is_empty()
    {
        var folder = Directory.CreateTempSubdirectory("frolix-").FullName;
        try
        {
            using var platform = new Platform(new ManualClock(), folder) { FindText = _ => "$2, $1 and $3" };
            using var _ = platform.Enter();
            // Each number in the text picks an argument, counted from 1, and is replaced once. The
            // inserted "$2" is therefore not filled in again with 8, and $3 stays as it is because
            // there are only two arguments.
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
    public void The_corners_of_a_text_follow_its_letters_not_the_labels_size()
    {
        var label = new Label { Text = "IIII", FontSize = 40 };
        label.PlaceWithSize(default, new(500, 100));
        // The text is 40 high and centred, so its top is 20 above the middle, although the label
        // itself reaches up to 50.
        Assert.Equal(new(-label.TextWidth / 2, 20), label.TextCornerAt(Anchor.TopLeft));
        label.Align = TextAlign.Right;
        Assert.Equal(new(250, 0), label.TextCornerAt(Anchor.Right));
        // The label is now narrower than its text, which shrinks to nine tenths to fit: 40 becomes
        // 36, and half of that lies below the centre.
        label.PlaceWithSize(default, new(label.TextWidth * .9f, 100));
        Assert.Equal(-18, label.TextCornerAt(Anchor.Bottom).Y, .01f);
    }
}
