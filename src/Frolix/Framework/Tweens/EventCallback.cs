namespace Frolix.Framework;

/// <summary>An entry in a tweener's or button's list of callbacks. A one-shot entry is removed after its first call.</summary>
public sealed class EventCallback(Action action, bool oneShot = false)
{
    public Action Action { get; } = action;
    public bool OneShot { get; } = oneShot;

    public static implicit operator EventCallback(Action action) => new(action);

    /// <summary>Adds a callback, unless the list already has the same method of the same object.</summary>
    public static void Add(List<EventCallback> list, EventCallback callback)
    {
        if (!list.Exists(c => c.Action == callback.Action))
            list.Add(callback);
    }

    public static void Remove(List<EventCallback> list, Action action) => list.RemoveAll(c => c.Action == action);
}
