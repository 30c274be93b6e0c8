using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>
/// What a player keeps to themselves during a game: on this device only, and by rooms,
/// so that it is there again after a way back.
/// </summary>
/// <param name="prefix">How the names of its preferences begin.</param>
public abstract class RoomStorage<T>(string prefix) : Service where T : class, new()
{
    /// <summary>The rooms of which something is stored.</summary>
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

    /// <summary>Forgets all rooms. What is loaded stays until the next <see cref="Load"/>.</summary>
    public void ClearAll()
    {
        foreach (var room in saved)
            Preferences.Delete(prefix + room);
        saved.Clear();
    }
}
