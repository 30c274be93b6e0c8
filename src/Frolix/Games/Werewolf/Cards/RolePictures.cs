using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>What roles and the groups that markers speak of look like.</summary>
public static class RolePictures
{
    /// <summary>The name of a role's picture, such as "wolf-king": for cards, revealed seats and markers.</summary>
    public static string NameOf(Wolf.JobID job) => $"{job}".Replace('_', '-');
}
