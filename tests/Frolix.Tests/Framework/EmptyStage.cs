using Frolix.Engine;

namespace Frolix.Tests.Framework;

/// <summary>A running scene without the app, for single widgets and helpers.</summary>
sealed class EmptyStage : IApp, IDisposable
{
    readonly Platform.Scope scope;

    public EmptyStage()
    {
        Stage = new Stage(this);
        scope = Stage.Platform.Enter();
    }

    public Stage Stage { get; }

    public Scene Scene => Stage.Scene;

    /// <summary>Puts a widget into the scene and lays it out.</summary>
    public T Show<T>(T widget) where T : SceneObject
    {
        Scene.Root.Add(widget);
        Scene.Layout();
        return widget;
    }

    void IApp.Start(StartOptions options) { }

    public void Dispose()
    {
        scope.Dispose();
        Stage.Dispose();
    }
}
