using System.Numerics;
using Frolix.Engine;
using Frolix.Tools.Calculators;

namespace Frolix.Tests.Services;

public sealed class UserDataTests : ServiceStage
{
    [Fact]
    public void A_fresh_install_has_the_defaults()
    {
        var data = user.data;
        Assert.Equal((0.78f, 0.78f, 60, 120), (data.se, data.bgm, data.playtime, data.playtime_c));
        Assert.True(data.replay && data.customPlaytime);
        Assert.False(data.vib);
        Assert.Equal(Vector3.Zero, data.profilePicIcon);
        Assert.Equal(1, data.launchTimes);
        Assert.Equal("Player", data.profileName);
        Assert.True(Guid.TryParse(data.UID, out _));
    }

    [Fact]
    public void Each_server_gets_a_different_secret()
    {
        string[] servers = ["127.0.0.1:5005", "192.168.1.20:5005", "192.168.1.21:5005"];
        var secrets = servers.Select(server => user.data.SecretFor(server)).ToArray();
        Assert.Equal(3, secrets.Distinct().Count());
        Assert.Equal(secrets[1], user.data.SecretFor("192.168.1.20:5005"));
    }

    [Fact]
    public void Switches_that_are_on_by_default_are_stored_only_while_off()
    {
        var eventCount = 0;
        void Count() => eventCount++;
        user.data.UpdatedReplay += Count;
        user.data.replay = false;
        Assert.Equal(1, Preferences.GetInt("replay"));
        user.data.replay = true;
        user.data.replay = true;
        Assert.False(Preferences.Has("replay"));
        Assert.Equal(3, eventCount);
        user.data.UpdatedReplay -= Count;
    }

    [Fact]
    public void A_value_that_does_not_change_is_neither_stored_nor_announced()
    {
        var eventCount = 0;
        void Count() => eventCount++;
        user.data.UpdatedSE += Count;
        user.data.UpdatedName += Count;

        user.data.se = 0.78f;
        user.data.profileName = "Player";
        Assert.Equal((0, false, false), (eventCount, Preferences.Has("se2"), Preferences.Has("name")));

        user.data.se = 0.5f;
        user.data.profileName = "阿明";
        Assert.Equal((2, 0.5f, "阿明"), (eventCount, user.data.se, user.data.profileName));
        user.data.profileName = " ";
        Assert.Equal("Player", user.data.profileName);
        user.data.UpdatedSE -= Count;
        user.data.UpdatedName -= Count;
    }

    [Theory]
    [InlineData("4", 0, 0, 0)]
    [InlineData("4,2", 4, 2, 0)]
    [InlineData("4,2,7", 4, 2, 7)]
    [InlineData("4,x,1", 0, 0, 0)]
    public void An_icon_is_read_from_its_text(string text, int head, int body, int ground)
    {
        user.data.profilePicIconID = text;
        Assert.Equal(new Vector3(head, body, ground), user.data.profilePicIcon);
    }

    [Fact]
    public void The_user_keeps_the_same_id_if_the_settings_are_lost()
    {
        var id = user.data.UID;
        user.data.profilePicIcon = new Vector3(3.7f, 1, 0);
        Assert.Equal("3,1,0", user.data.profilePicIconID);
        Stage.Platform.PreferenceStore.DeleteAll();
        using var again = new Stage(new Restart(), clock: Stage.Clock, folder: Stage.Platform.Files.Folder);
        Assert.Equal(id, Restart.Id);
    }

    /// <summary>Other players recognise the user by this id, so it must be valid even if its file is damaged.</summary>
    [Theory]
    [InlineData("")]
    [InlineData("\0\0\0\0")]
    [InlineData("../../me")]
    public void A_damaged_id_is_replaced_by_the_stored_one(string damage)
    {
        var id = user.data.UID;
        Preferences.Flush();
        Stage.Platform.Files.WriteText("device_id.txt", damage);
        using var again = new Stage(new Restart(), clock: Stage.Clock, folder: Stage.Platform.Files.Folder);
        Assert.Equal((id, id), (Restart.Id, Stage.Platform.Files.ReadText("device_id.txt")));
    }

    [Fact]
    public void Records_that_cannot_be_written_stay_in_memory()
    {
        var obstacle = Directory.CreateDirectory(Path.Combine(Stage.Platform.Files.Folder, "custom.txt.unfinished"));
        user.data.custom_cats = "lists";
        Assert.Equal("lists", user.data.custom_cats);
        obstacle.Delete();
        user.data.custom_cats = "more";
        Assert.Equal("more", Stage.Platform.Files.ReadText("custom.txt"));
    }

    sealed class Restart : IApp
    {
        public static string Id = "";

        public void Start(StartOptions options)
        {
            ServiceObjects.Create(options);
            Id = user.data.UID;
        }
    }

    [Fact]
    public void A_damaged_list_is_saved_separately_and_a_new_one_starts()
    {
        Preferences.SetString("calc_history_entries", "[{\"id\":");
        Assert.Empty(user.data.GetCalcHistory());
        var id = user.data.CreateCalcBig2Entry("Friday", 0, ["A", "B"], 1, -1, -1, -1);
        Assert.Equal([id], user.data.GetCalcHistory().Select(e => e.id));
        Assert.Equal("[{\"id\":", Preferences.GetString("calc_history_entries_damaged"));
        Assert.Contains(Logged, l => l.Contains("calc_history_entries"));
    }

    [Fact]
    public void Score_sheets_can_be_saved_found_and_removed()
    {
        var big2 = user.data.CreateCalcBig2Entry("Friday", 1, ["A", "B", "C"], 0.5f, 8, 10, -1);
        var mahjong = user.data.CreateCalcMJEntry("Sunday", ["A", "B", "C", "D"], 1, 0, 3, 10, 2, true, [1.5f]);
        Assert.Equal([big2, mahjong], user.data.GetCalcHistory().Select(e => e.id));

        var sheet = user.data.GetCalcBig2Entry(big2)!;
        Assert.Equal((3, 0.5f, -1), (sheet.players, sheet.ratio, sheet.mul_4x));
        sheet.rounds.Add(new CalcData_Big2_Entry_Round { i_1 = 0, i_2 = 5, i_3 = 11 });
        user.data.SaveCalcBig2Entry(sheet);
        Assert.Equal(11, user.data.GetCalcBig2Entry(big2)!.rounds[0].i_3);

        user.data.RemoveCalcEntry(mahjong, Calc_Type.MJ_HK);
        Assert.Null(user.data.GetCalcMJEntry(mahjong));
        Assert.Equal([big2], user.data.GetCalcHistory().Select(e => e.id));
        Assert.NotNull(user.data.GetCalcBig2Entry(big2));
    }

    [Fact]
    public void Records_of_older_versions_move_out_of_the_settings()
    {
        Preferences.SetString("calc_mj_x", """{"id":"x","min_f":3}""");
        Assert.Equal(3, user.data.GetCalcMJEntry("x")!.min_f);
        Assert.False(Preferences.Has("calc_mj_x"));
        Assert.True(user.data.HasPersistant("calc_mj_x"));

        Preferences.SetString("custom", "old lists");
        Assert.Equal("old lists", user.data.custom_cats);
        user.data.custom_cats = "new lists";
        Assert.Equal("new lists", user.data.custom_cats);
        Assert.False(Preferences.Has("custom"));
    }
}
