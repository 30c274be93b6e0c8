using Frolix.Online;

namespace Frolix.Games.Mastermind;

sealed class MMSettingComponent() : OnlineSettingComponent(MM.Online);
