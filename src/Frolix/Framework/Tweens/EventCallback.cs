namespace Frolix.Framework;

/// <summary>An entry of a tweener's or button's list of callbacks; a one-shot entry is dropped after its first call.</summary>
public sealed class EventCallback(Action action, bool oneShot = false)
{
    public Action Action { get; } = action;
    public bool OneShot { get; } = oneShot;

    public static implicit operator EventCallback(Action action) => new(action);

    /// <summary>Appends a callback unless the list already calls the same method of the same object.</summary>
    public static void Add(List<EventCallback> list, EventCallback callback)
    {
        if (!list.Exists(c => c.Action == callback.Action))
            list.Add(callback);
    }

    public static void Remove(List<EventCallback> list, Action action) => list.RemoveAll(c => c.Action == action);
}
