/*
 * Registers the factory that creates a new WolfPlayingComponent for UIView.Wolf_Playing.
 */
using Frolix.Games.Werewolf;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddWerewolfPlay() => Add(UIView.Wolf_Playing, () => new WolfPlayingComponent());
}
