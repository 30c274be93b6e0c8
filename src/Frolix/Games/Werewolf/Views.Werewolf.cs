using Frolix.Games.Werewolf;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddWerewolf()
    {
        AddService(() => new WolfAudioSet());
    }
}
