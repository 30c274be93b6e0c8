using Frolix.Online;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddRoom() => Add(UIView.Wolf_Join_Dlink, () => new WolfJoinByDlinkComponent());
}
