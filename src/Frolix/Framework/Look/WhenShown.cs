using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>Runs an action whenever its widget comes into view.</summary>
sealed class WhenShown(Action action) : Component
{
    protected override void OnEnable() => action();
}
