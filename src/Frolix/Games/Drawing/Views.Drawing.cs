using Frolix.Games.Drawing;
using Frolix.Games.Drawing.Guessing;
using Frolix.Games.Drawing.Telephone;

namespace Frolix.Shell;

static partial class Views
{
    static void AddDrawing()
    {
        AddStall(new("btn_draw", "draw", "ChooseGame_draw", () => new EaselPicture(),
            new("btn_draw_normal", "ChooseGame_draw_btn_normal", "brush", Draw.Online),
            new("btn_draw_phone", "ChooseGame_draw_btn_phone", "phone", Draw.Phone)));
        AddService(() => new DrawController());
        AddService(() => new KnownPlayers());
        Add(UIView.Draw_Main, () => new DrawMainComponent());
        AddStep(UIView.Draw_Lobby, () => new DrawLobbyComponent());
        AddStep(UIView.Draw_Setting, () => new DrawSettingComponent());
        Add(UIView.Draw_Playing, () => new DrawPlayingComponent(), music: "bgm_draw", keepsScreenOn: true);
        Add(UIView.Draw_Result, () => new DrawResultComponent(), music: "bgm_draw");
        AddStep(UIView.Draw_Phone_Setting, () => new DrawPhoneSettingComponent());
        Add(UIView.Draw_Phone_Playing, () => new DrawPhonePlayingComponent(), music: "bgm_draw", keepsScreenOn: true);
        Add(UIView.Draw_Phone_Result, () => new DrawPhoneResultComponent(), music: "bgm_draw", keepsScreenOn: true);
    }
}
