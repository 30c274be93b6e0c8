using Frolix.Engine;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Tests;

public sealed class ProfileFolderTests
{
    [Fact]
    public void A_second_window_gets_a_separate_profile_until_the_first_one_closes()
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

    /// <summary>The profile folder would be below a file, so it can't be created.</summary>
    [Fact]
    public void The_app_works_if_nothing_can_be_saved()
    {
        var file = Path.GetTempFileName();
        using var profile = ProfileFolder.Claim(file, null)!;
        using (var stage = new Stage(new App(), new StartOptions { Language = "english" }, folder: profile.Path))
        {
            stage.Run(1);
            Assert.Contains("We can't save anything on this computer right now, but you can play on.", stage.Texts());
            stage.Tap("Title_btn_start");
            stage.Run(1);
            stage.Tap("Locale_btn_confirm");
            Assert.True(stage.RunUntil(() => stage.Texts().Contains("What shall we play?")));
        }
        File.Delete(file);
    }

    [Theory]
    [InlineData("/home/ann/frolix-1.0/Frolix", "/home/ann/frolix-1.0/Frolix")]
    [InlineData("/home/ann/Tom's (1)/Frolix", "\"/home/ann/Tom's (1)/Frolix\"")]
    [InlineData("/home/ann/100% $fun/Frolix", @"""/home/ann/100%% \\$fun/Frolix""")]
    public void The_desktop_finds_the_app_in_every_folder(string path, string command) =>
        Assert.Equal(command, InvitationLinks.QuoteIfNecessary(path));

    [Fact]
    public void A_link_reaches_a_starting_window_but_not_a_later_one()
    {
        var home = Directory.CreateTempSubdirectory("frolix-").FullName;
        using (ProfileFolder.Claim(home, null))
            Assert.True(InvitationLinks.TrySendToOpenWindow(home, Link("Old")));
        using (var profile = ProfileFolder.Claim(home, null)!)
        {
            InvitationLinks.DiscardOldLink(profile);
            for (var run = 0; run < 2; run++)
            {
                if (run == 1)
                    InvitationLinks.TrySendToOpenWindow(home, Link("New"));
                using var stage = new Stage(new App(), new StartOptions { Language = "english" }, folder: profile.Path);
                using (stage.Platform.Enter())
                    stage.Scene.Root.Add(new InvitationLinks());
                // A moment later, the app shows that the room doesn't exist.
                var isInvited = stage.RunUntil(() => stage.Texts().Any(text => text.Contains("has invited you")), 3);
                Assert.Equal((run == 1, run == 1), (isInvited, stage.Shows("New has invited you to play Mastermind. Join the room?")));
            }
        }
        Directory.Delete(home, recursive: true);

        static string Link(string name) => new Invitation(Wolf.GameID.mastermind, "40309", name).ToLink("");
    }
}
