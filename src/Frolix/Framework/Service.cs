using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// A component that exists only once in the app, for example a game's word lists.
/// A derived class has a property such as <c>public static Words Instance => FindService&lt;Words&gt;();</c>
/// If it overrides OnCreate or OnDestroy, it must call the base method.
/// </summary>
public abstract class Service : Component
{
    /// <summary>The running app's service of this type. Null before it is created and after it is destroyed.</summary>
    protected static T FindService<T>() where T : Service =>
        Platform.Current.Services.TryGetValue(typeof(T), out var service) ? (T)service : null!;

    protected override void OnCreate() => Platform.Current.Services[GetType()] = this;

    protected override void OnDestroy() => Platform.Current.Services.Remove(GetType());
}
