using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Tests.Games;

/// <summary>Saving and loading the players' own word lists.</summary>
public sealed class OwnListsTests
{
    const string Good = """[{"s_name":"Family","l_list":["Grandma",null," ","Uncle Bo"]},null]""";

    [Theory]
    [InlineData(Good, 2)]
    [InlineData("""[{"s_name":"Fam""", 0)]
    public void Word_lists_that_cannot_be_read_are_kept_in_a_separate_file(string stored, int wordCount)
    {
        var folder = Directory.CreateTempSubdirectory("frolix-").FullName;
        File.WriteAllText(Path.Combine(folder, "custom.txt"), stored);
        using (var stage = new Stage(new App(), new StartOptions { Language = "english" }, folder: folder))
        using (stage.Platform.Enter())
        {
            stage.Run(.1);
            Assert.Equal(wordCount, user.guess.l_custom.Sum(list => list.l_list.Count));
            // Saving a new list must not overwrite the damaged file.
            user.guess.l_custom.Add(new() { s_name = "New" });
            user.guess.SaveCustom();
        }

        var damagedFile = Path.Combine(folder, "custom_damaged.txt");
        Assert.Equal(wordCount == 0, File.Exists(damagedFile) && File.ReadAllText(damagedFile) == stored);
        Directory.Delete(folder, true);
    }
}
