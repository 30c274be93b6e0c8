using Frolix.Shell;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Shell;

/// <summary>The app asks for the region once. Players can change it later.</summary>
public sealed class RegionTests : HubStage
{
    PlainRegionPicker Picker => Hub.Screen<PlainRegionPicker>(UIView.Locale);

    static string Region() => user.data.locale;

    [Fact]
    public void The_first_tap_asks_for_the_region_and_then_opens_the_chooser()
    {
        Do(() => Hub.AddViewOnTop(UIView.Title, true, false));
        Do(Hub.Title_Tap);
        Assert.Equal((UIView.Locale, null), (Hub.currentViewEnum, Picker.Back));
        Do(() => Picker.Accept("tw"));
        Assert.Equal(("tw", UIView.ChooseGame), (Region(), Hub.currentViewEnum));
        Do(Hub.Back);
        Do(Hub.Title_Tap);
        Assert.Equal(UIView.ChooseGame, Hub.currentViewEnum);
    }

    [Fact]
    public void A_new_region_in_the_settings_leaves_the_room_but_the_same_region_does_not()
    {
        HostRoom(GameID.mastermind);
        Do(Hub.Refresh);
        Do(() => user.data.locale = "hk");
        Do(Hub.Settings_SetLocale);
        Do(() => Picker.Accept("hk"));
        Assert.Equal(UIView.MM_Lobby, Hub.currentViewEnum);
        Do(Hub.Settings_SetLocale);
        Do(() => Picker.Accept("intl"));
        Assert.Equal(("intl", UIView.ChooseGame, true), (Region(), Hub.currentViewEnum, user.room.HasLeft()));
    }
}
