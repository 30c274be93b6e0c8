using Frolix.Online;

namespace Frolix.Shell;

static partial class Views
{
    static void AddRoom() => Add(UIView.Wolf_Join_Dlink, () => new WolfJoinByDlinkComponent(), music: null, keepsScreenOn: true);
}
