using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Hides toasts while its widget is active. They appear afterwards. At night in the werewolf game,
/// a bright toast would draw attention to the player. In charades, it could cover the clock.
/// </summary>
sealed class ToastBlocker : Component
{
    public static bool IsAnyShown => Platform.Current.Services.ContainsKey(typeof(ToastBlocker));

    protected override void OnEnable() => Platform.Current.Services[typeof(ToastBlocker)] = this;

    protected override void OnDisable() => Platform.Current.Services.Remove(typeof(ToastBlocker));
}
