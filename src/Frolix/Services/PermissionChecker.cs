namespace Frolix.Services;

/// <summary>Stands before everything that is stored among the user's own files. A desktop lets its programs do that.</summary>
public static class PermissionChecker
{
    /// <summary>Runs the action that needs the permission.</summary>
    public static void Grant(Action success) => success();
}
