using Frolix.Framework;

namespace Frolix.Games.Undercover;

static class PlayerPictures
{
    extension(Avatar picture)
    {
        /// <summary>Shows a player's photo or, without a photo, the animal.</summary>
        public void ShowFace(PlayerFace player)
        {
            picture.Photo = player.Photo;
            picture.Look = player.Look;
        }
    }
}
