using Frolix.Engine;
using Frolix.Games.Werewolf;
using Frolix.Room;
using Frolix.Services;
using SkiaSharp;

namespace Frolix.Tests.Services;

public sealed class GameSettingsTests : ServiceStage
{
    static Wolf.Settings Settings => user.room!.settings;

    static void SetPlayerCount(int players)
    {
        user.room!.d_players.Clear();
        for (var i = 0; i < players; i++)
            user.room.d_players[$"p{i}"] = new() { uid = $"p{i}" };
    }

    [Theory]
    [InlineData(6, 2, 2, 2)]
    [InlineData(7, 3, 2, 2)]
    [InlineData(12, 4, 4, 4)]
    [InlineData(18, 5, 6, 7)]
    public void Werewolf_suggests_roles_for_a_new_number_of_players(int players, int gods, int wolves, int peasants)
    {
        SetPlayerCount(players);
        user.data.LoadSettings_Wolf();
        Assert.Equal((gods, wolves, peasants), (Settings.gods, Settings.wolves, Settings.peasants));
        Assert.Equal(WolfRules.kAvailableGodsList.Take(gods), Settings.selected_gods);
        Assert.Equal(wolves, Settings.selected_wolfs.Count);
    }

    [Fact]
    public void Werewolf_keeps_its_last_settings()
    {
        SetPlayerCount(8);
        var s = Settings;
        s.peasants = 5;
        s.gods = 1;
        s.wolves = 2;
        s.speak_time = 90000;
        s.b_killSide = false;
        s.b_wolfSuicide = true;
        s.selected_gods = [Wolf.JobID.cupid];
        s.selected_wolfs = [Wolf.JobID.wolf, Wolf.JobID.wolf_king];
        user.data.SaveSettings_Wolf();

        s.peasants = 0;
        s.speak_time = -1;
        s.b_killSide = true;
        s.b_wolfSuicide = false;
        s.selected_gods = [];
        s.selected_wolfs = [];
        user.data.LoadSettings_Wolf();
        Assert.Equal((5, 90000, false, true), (s.peasants, s.speak_time, s.b_killSide, s.b_wolfSuicide));
        Assert.Equal([Wolf.JobID.cupid], s.selected_gods);
        Assert.Equal([Wolf.JobID.wolf, Wolf.JobID.wolf_king], s.selected_wolfs);

        Preferences.SetString("wolf_settings_last_gods_list", "[\"nobody\"]");
        user.data.LoadSettings_Wolf();
        Assert.Equal((3, 3, 2), (s.gods, s.wolves, s.peasants));
    }

    [Fact]
    public void Seats_are_remembered_by_player()
    {
        Assert.Null(user.data.LoadSettings_Wolf_Seats());
        user.room!.d_playerInfos["a"] = new() { uid = "a", pid = 3 };
        user.data.SaveSettings_Wolf_Seats();
        Assert.Equal(3, user.data.LoadSettings_Wolf_Seats()!["a"]);
    }

    [Theory]
    [InlineData(9, 2)]
    [InlineData(20, 4)]
    public void Undercover_suggests_roles_for_the_number_of_players(int players, int spies)
    {
        SetPlayerCount(players);
        user.data.LoadSettings_Cover();
        Assert.Equal((players, spies, 0), (Settings.civs, Settings.spies, Settings.whites));

        Settings.spies = 1;
        Settings.whites = 1;
        user.data.SaveSettings_Cover();
        Settings.civs = 0;
        Settings.spies = 0;
        Settings.whites = 0;
        user.data.LoadSettings_Cover();
        Assert.Equal((players, 1, 1), (Settings.civs, Settings.spies, Settings.whites));
    }

    [Fact]
    public void The_other_games_start_with_default_settings()
    {
        user.data.LoadSettings_DrawPhone();
        user.data.LoadSettings_MM();
        user.data.LoadSettings_RM();
        Assert.Equal(
            (60000, 30000, 8, -1, -1),
            (Settings.draw_phone_draw_time, Settings.draw_phone_topic_time,
                Settings.mastermind_total_colors, Settings.action_time,
                Settings.rummi_turn_time));
    }

    [Fact]
    public void A_finished_game_is_saved_completely()
    {
        SetPlayerCount(2);
        var room = user.room!;
        room.d_players["p0"].profile_type = 1;
        room.d_playerInfos["p0"] = new() { uid = "p0", pid = 1, deck = [], score = 12 };
        room.roomEvents.Add(new() { id = Wolf.EventID.rummi_end, target = "p0" });
        Settings.game = Wolf.GameID.rummi;

        var id = user.data.CreateHistoryEntryFromRoom();
        Assert.NotEqual(id, user.data.CreateHistoryEntryFromRoom());
        var entries = user.data.GetHistoryEntries();
        Assert.Equal((2, id, Wolf.GameID.rummi), (entries.Count, entries[0].id, entries[0].game));

        var game = user.data.GetHistoryData(id)!;
        Assert.Equal(("p0", "", 12), (game.UID(1), game.UID(3), game.d_playerInfos["p0"].score));
        Assert.Equal(Wolf.EventID.rummi_end, game.roomEvents.Single().id);
        // Players whose photo was never loaded appear as animals.
        Assert.Equal(0, game.PlayerProfile("p0").profile_type);
        Assert.Null(game.PlayerProfile("stranger").uid);
        user.data.RemoveHistoryEntry(id);
        Assert.Null(user.data.GetHistoryData(id));
        Assert.Single(user.data.GetHistoryEntries());
    }

    [Fact]
    public void Changes_during_the_saving_of_a_game_do_not_reach_its_record()
    {
        var uid = user.data.UID;
        using (var photo = SKImage.Create(new SKImageInfo(8, 8)))
            user.data.SaveProfilePic(photo);
        user.data.profilePicType = 1;
        ProfileController.Instance.DownloadProfilePic(uid, "", (_, _) => { }, cached: true).Forget();
        var player = new Wolf.Player { uid = uid, name = "Anna", profile_type = 1 };
        user.room!.d_players[uid] = player;

        var id = user.data.CreateHistoryEntryFromRoom();
        player.name = "Ben";
        player.profile_type = 0;
        var game = user.data.GetHistoryData(id)!;
        Assert.Equal(("Anna", 1), (game.d_players[uid].name, game.d_players[uid].profile_type));
        Assert.NotNull(game.PlayerProfile(uid).texture2D);

        var deletedId = user.data.CreateHistoryEntryFromRoom();
        user.data.RemoveHistoryEntry(deletedId);
        Stage.Run(.1);
        Assert.Null(user.data.GetHistoryData(deletedId));
        Assert.Equal(id, user.data.GetHistoryEntries().Single().id);
    }

    [Fact]
    public void A_game_is_kept_if_the_app_closes_right_after_its_end()
    {
        var folder = Directory.CreateTempSubdirectory("frolix-").FullName;
        try
        {
            string id;
            using (var last = new Stage(new ServicesOnly(), folder: folder))
            using (last.Platform.Enter())
            {
                SetPlayerCount(2);
                Settings.game = Wolf.GameID.rummi;
                id = user.data.CreateHistoryEntryFromRoom();
            }

            using var next = new Stage(new ServicesOnly(), folder: folder);
            using var _ = next.Platform.Enter();
            Assert.Equal(id, user.data.GetHistoryEntries().Single().id);
            Assert.Equal(2, user.data.GetHistoryData(id)!.d_players.Count);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public void An_id_that_ends_within_a_character_can_be_saved()
    {
        user.room!.d_playerInfos["🐺"[..1]] = new() { uid = "🐺"[..1], pid = 3 };
        user.data.SaveSettings_Wolf_Seats();
        Assert.Single(user.data.LoadSettings_Wolf_Seats()!);
    }

    [Fact]
    public void A_saved_room_can_be_removed()
    {
        Assert.Equal((false, Wolf.GameID.wolf_simple), (user.data.SavedRoom(), user.data.lastJoinedRoomGame));
        user.data.SaveRoom("abcd", Wolf.GameID.mastermind);
        Assert.Equal((true, "abcd"), (user.data.SavedRoom(), user.data.lastJoinedRoom));
        user.data.ForgetRoom();
        Assert.Equal((false, Wolf.GameID.mastermind), (user.data.SavedRoom(), user.data.lastJoinedRoomGame));
        Preferences.SetString("last_joined_game", "7");
        Assert.Equal(Wolf.GameID.wolf_simple, user.data.lastJoinedRoomGame);
    }
}
