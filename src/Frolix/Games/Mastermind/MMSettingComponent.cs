using Frolix.Online;

namespace Frolix.Games.Mastermind;

sealed class MMSettingComponent() : OnlineSettingComponent(MM.Online)
{
    protected override void StartGame() => user.menu.MMSetting_Start();
}
