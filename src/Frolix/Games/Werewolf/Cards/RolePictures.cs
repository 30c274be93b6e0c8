using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>Names of the pictures for roles and sides.</summary>
public static class RolePictures
{
    /// <summary>The name of a role's picture, such as "wolf-king". It is the same for cards and markers.</summary>
    public static string NameOf(Wolf.JobID job) => $"{job}".Replace('_', '-');
}
