using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// While its widget is shown, every <see cref="Toast"/> waits:
/// a light that comes on in the dark tells whose it is, and a clock has to be seen.
/// </summary>
sealed class ToastBlocker : Component
{
    public static bool IsAnyShown => Platform.Current.Services.ContainsKey(typeof(ToastBlocker));

    protected override void OnEnable() => Platform.Current.Services[typeof(ToastBlocker)] = this;

    protected override void OnDisable() => Platform.Current.Services.Remove(typeof(ToastBlocker));
}
