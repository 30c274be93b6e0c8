using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// A component of which the app has one, such as a game's word lists. It can be found from its creation to its end:
/// whoever derives from this says <c>public static Words Instance => The&lt;Words&gt;();</c>
/// and calls the base in OnCreate and OnDestroy.
/// </summary>
public abstract class Service : Component
{
    /// <summary>The running app's service of this kind; null before and after its time.</summary>
    protected static T FindService<T>() where T : Service =>
        Platform.Current.Services.TryGetValue(typeof(T), out var service) ? (T)service : null!;

    protected override void OnCreate() => Platform.Current.Services[GetType()] = this;

    protected override void OnDestroy() => Platform.Current.Services.Remove(GetType());
}
