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

    /// <summary>
    /// The last game, until it is in the list.
    /// Reading the value of <c>UnsavedText</c> for the first time writes the game's file, usually on a worker.
    /// The value is null if the file was written, otherwise the text that couldn't be written.
    /// </summary>
    (Wolf.WolfHistoryEntry_Data Game, Lazy<string?> UnsavedText)? savingGame;

    public List<Wolf.WolfHistoryEntry> GetHistoryEntries()
    {
        FinishSavingGame();
        return ReadStored<List<Wolf.WolfHistoryEntry>>(HistoryKey) ?? [];
    }

    public void CreateHistoryEntry(string id, string name, Wolf.GameID game)
    {
        var entries = GetHistoryEntries();
        entries.Add(new Wolf.WolfHistoryEntry { id = id, name = name, game = game, time = Clocks.UtcNow.ToFileTimeUtc() });
        SetString(HistoryKey, Json.Write(entries));
    }

    /// <summary>
    /// Saves the game of the current room and returns its ID. A worker encodes and writes the game, so that no frame waits.
    /// </summary>
    /// <param name="seated">The players by seat, in case the room no longer has them.</param>
    public string CreateHistoryEntryFromRoom(IReadOnlyDictionary<int, Wolf.Player>? seated = null)
    {
        FinishSavingGame();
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

        // The room changes its records while the worker writes. Photos never change.
        var copy = ObjectCopier.Clone(game);
        foreach (var (uid, profile) in copy.d_profilePics)
            if (players[uid].profile_type == 1)
                profile.texture2D = ProfileController.Instance.GetProfilePic(uid);

        var files = Files;
        var unsavedText = new Lazy<string?>(() => Write(files, copy));
        savingGame = (copy, unsavedText);
        FinishSavingWhenWritten(unsavedText).Forget();
        return game.id;
    }

    static string? Write(FileStore files, Wolf.WolfHistoryEntry_Data game)
    {
        foreach (var profile in game.d_profilePics.Values)
        {
            using var webp = profile.texture2D?.Encode(SKEncodedImageFormat.Webp, kProfilePicQuality_remote);
            profile.profile_type = webp == null ? 0 : 1;
            profile.texture = webp?.ToArray();
        }
        var text = Json.Write(game);
        return files.WriteText(GameKey(game.id) + ".txt", text) ? null : text;
    }

    async Task FinishSavingWhenWritten(Lazy<string?> unsavedText)
    {
        await Platform.Current.RunInBackground(() => unsavedText.Value);
        if (savingGame?.UnsavedText == unsavedText)
            FinishSavingGame();
    }

    /// <summary>Waits until the last game is written, and adds it to the list.</summary>
    void FinishSavingGame()
    {
        if (savingGame is not var (game, unsavedText))
            return;
        savingGame = null;
        if (unsavedText.Value is { } text)
            unsaved[GameKey(game.id)] = text;
        CreateHistoryEntry(game.id, game.name, game.game);
    }

    /// <summary>
    /// A saved game with its photos, which the caller must dispose. Null if the game doesn't exist or can't be read.
    /// </summary>
    public Wolf.WolfHistoryEntry_Data? GetHistoryData(string id)
    {
        FinishSavingGame();
        if (ReadRecord<Wolf.WolfHistoryEntry_Data>(GameKey(id)) is not { } game)
            return null;
        foreach (var profile in game.d_profilePics.Values.Where(profile => profile.profile_type == 1))
        {
            profile.texture2D = PictureFile.Decode(profile.texture ?? [], kProfilePicSize);
            if (profile.texture2D == null)
                profile.profile_type = 0;
        }
        return game;
    }

    static Wolf.WolfHistoryEntry_PlayerProfile CreateHistoryProfile(Wolf.Player player) =>
        new() { uid = player.uid, name = player.name, profile_icon = player.profile_icon };

    public void RemoveHistoryEntry(string id)
    {
        var entries = GetHistoryEntries();
        entries.RemoveAll(e => e.id == id);
        SetString(HistoryKey, Json.Write(entries));
        DeletePersistant(GameKey(id));
    }

    static string GameKey(string id) => "history_" + id;
}
