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
}
