using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Online;

/// <summary>Players of a room in sentences, tags and votes.</summary>
static class RoomFaces
{
    extension(Wolf.Player player)
    {
        /// <summary>With the photo as far as it has been fetched; a tile that shows the player does that.</summary>
        /// <param name="seat">As people read it, from 1; 0 for none.</param>
        public PlayerFace Face(int seat = 0)
        {
            var photo = player.profile_type == 1 ? ProfileController.Instance.GetProfilePic(player.uid) : null;
            return new(player.name, IconController.Parse(player.profile_icon), seat, photo);
        }
    }
}
