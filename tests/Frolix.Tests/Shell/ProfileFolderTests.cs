using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Tests;

public sealed class ProfileFolderTests
{
    [Fact]
    public void A_second_window_is_another_player_until_the_first_has_closed()
    {
        var home = Directory.CreateTempSubdirectory("frolix-").FullName;
        try
        {
            var first = ProfileFolder.Claim(home, null)!;
            using var second = ProfileFolder.Claim(home, null)!;
            Assert.NotEqual(first.Path, second.Path);
            Assert.Null(ProfileFolder.Claim(home, "1"));
            first.Dispose();
            using var again = ProfileFolder.Claim(home, null)!;
            Assert.Equal(first.Path, again.Path);
        }
        finally
        {
            Directory.Delete(home, recursive: true);
        }
    }

    /// <summary>Nothing can be made below a file.</summary>
    [Fact]
    public void Where_nothing_can_be_written_one_plays_all_the_same()
    {
        var file = Path.GetTempFileName();
        using var profile = ProfileFolder.Claim(file, null)!;
        using (var stage = new Stage(new App(), new StartOptions { Language = "english" }, folder: profile.Path))
        {
            stage.Run(1);
            Assert.Contains("We can't save anything on this computer right now, but you can play on.", stage.Texts());
            stage.Tap("Play");
            stage.Run(1);
            stage.Tap("That's us");
            Assert.True(stage.RunUntil(() => stage.Texts().Contains("What shall we play?")));
        }
        File.Delete(file);
    }
}
