using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using SkiaSharp;

namespace Frolix.Services;

/// <summary>Finished online games: a list of them, oldest first, and a file for each.</summary>
partial class UserDataController
{
    const string HistoryKey = "history_entries";

    public List<Wolf.WolfHistoryEntry> GetHistoryEntries() => ReadStored<List<Wolf.WolfHistoryEntry>>(HistoryKey) ?? [];

    public void CreateHistoryEntry(string id, string name, Wolf.GameID game)
    {
        var entries = GetHistoryEntries();
        entries.Add(new Wolf.WolfHistoryEntry { id = id, name = name, game = game, time = Clocks.UtcNow.ToFileTimeUtc() });
        SetString(HistoryKey, Json.Write(entries));
    }

    /// <summary>Saves the game of the current room and returns its ID.</summary>
    /// <param name="seated">The players by seat, in case the room no longer has them.</param>
    public string CreateHistoryEntryFromRoom(IReadOnlyDictionary<int, Wolf.Player>? seated = null)
    {
        var now = Clocks.UtcNow;
        var date = now.ToLocalTime().ToString("dd - MM - yyyy  H:mm", CultureInfo.InvariantCulture);
        var players = Room.d_players.ToDictionary();
        var infos = Room.d_playerInfos.ToDictionary();
        if (infos.Count == 0 && seated != null)
        {
            players = seated.Values.ToDictionary(player => player.uid);
            infos = seated.ToDictionary(
                seat => seat.Value.uid,
                seat => new Wolf.PlayerInfo { uid = seat.Value.uid, pid = seat.Key });
        }

        var game = new Wolf.WolfHistoryEntry_Data
        {
            id = NewRecordId(),
            name = user.loc("Calc_Big2_EnterName_default", date),
            game = Settings.game,
            time = now.ToFileTimeUtc(),
            d_profilePics = players.ToDictionary(p => p.Key, p => CreateHistoryProfile(p.Value)),
            d_players = players,
            roomStatus = Room.roomStatus,
            roomEvents = Room.roomEvents,
            d_playerInfos = infos,
            settings = Settings,
        };

        SavePersistant("history_" + game.id, Json.Write(game));
        CreateHistoryEntry(game.id, game.name, game.game);
        return game.id;
    }

    /// <summary>
    /// A saved game with its photos, which the caller must dispose. Null if the game doesn't exist or can't be read.
    /// </summary>
    public Wolf.WolfHistoryEntry_Data? GetHistoryData(string id)
    {
        if (ReadRecord<Wolf.WolfHistoryEntry_Data>("history_" + id) is not { } game)
            return null;
        foreach (var profile in game.d_profilePics.Values.Where(profile => profile.profile_type == 1))
        {
            profile.texture2D = PictureFile.Decode(profile.texture ?? [], kProfilePicSize);
            if (profile.texture2D == null)
                profile.profile_type = 0;
        }
        return game;
    }

    static Wolf.WolfHistoryEntry_PlayerProfile CreateHistoryProfile(Wolf.Player player)
    {
        var photo = player.profile_type == 1 ? ProfileController.Instance.GetProfilePic(player.uid!) : null;
        using var webp = photo?.Encode(SKEncodedImageFormat.Webp, kProfilePicQuality_remote);
        return new()
        {
            uid = player.uid,
            name = player.name,
            profile_icon = player.profile_icon,
            profile_type = webp == null ? 0 : 1,
            texture = webp?.ToArray(),
        };
    }

    public void RemoveHistoryEntry(string id)
    {
        var entries = GetHistoryEntries();
        entries.RemoveAll(e => e.id == id);
        SetString(HistoryKey, Json.Write(entries));
        DeletePersistant("history_" + id);
    }
}
