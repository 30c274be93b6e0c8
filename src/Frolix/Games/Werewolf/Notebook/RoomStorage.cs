using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Private data of a player during a game.
/// It is stored on this device for each room, so it still exists after a rejoin.
/// </summary>
/// <param name="prefix">The first part of the names of its preferences.</param>
public abstract class RoomStorage<T>(string prefix) : Service where T : class, new()
{
    /// <summary>The rooms with stored data.</summary>
    List<string> saved = [];

    public string room { get; private set; } = "";

    protected T Data { get; private set; } = new();

    protected override void OnCreate()
    {
        base.OnCreate();
        saved = user.data.ReadStored<List<string>>(prefix + "saved") ?? [];
    }

    public void Load(string room)
    {
        this.room = room;
        Data = user.data.ReadStored<T>(prefix + room) ?? new();
    }

    public void Save()
    {
        if (!saved.Contains(room))
        {
            saved.Add(room);
            Preferences.SetString(prefix + "saved", Json.Write(saved));
        }
        Preferences.SetString(prefix + room, Json.Write(Data));
    }

    /// <summary>Deletes the stored data of all rooms. The loaded data stays until the next <see cref="Load"/>.</summary>
    public void ClearAll()
    {
        foreach (var room in saved)
            Preferences.Delete(prefix + room);
        saved.Clear();
    }
}
