using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Online;

/// <summary>Shows players of a room in sentences, tags and votes.</summary>
static class RoomFaces
{
    extension(Wolf.Player player)
    {
        /// <summary>Creates the player's face. It contains the photo only if a tile has already downloaded it.</summary>
        /// <param name="seat">The seat number, counted from 1; 0 for none.</param>
        public PlayerFace Face(int seat = 0)
        {
            var photo = player.profile_type == 1 ? ProfileController.Instance.GetProfilePic(player.uid) : null;
            return new(player.name, IconController.Parse(player.profile_icon), seat, photo);
        }
    }
}
