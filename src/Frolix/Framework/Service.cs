using System.Collections.Concurrent;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// A component of which the app has one, such as a game's word lists. It can be found from its creation to its end: whoever derives from
/// this says <c>public static Words Instance => The&lt;Words&gt;();</c> and calls the base in OnCreate and OnDestroy.
/// </summary>
public abstract class Service : Component
{
    static readonly ConcurrentDictionary<Type, Service> all = [];

    /// <summary>The service of this kind; null before and after its time.</summary>
    protected static T The<T>() where T : Service => (T)all.GetValueOrDefault(typeof(T))!;

    protected override void OnCreate() => all[GetType()] = this;

    /// <summary>Its successor may be there already.</summary>
    protected override void OnDestroy() => all.TryRemove(new(GetType(), this));
}
