using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>Runs an action each time its widget becomes visible.</summary>
sealed class WhenShown(Action action) : Component
{
    protected override void OnEnable() => action();
}
