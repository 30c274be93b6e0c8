using Frolix.Online;

namespace Frolix.Games.Drawing.Telephone;

sealed class DrawPhoneSettingComponent() : OnlineSettingComponent(Draw.Phone);
