using Frolix.Games.Drawing.Telephone;
using Frolix.Games.Drawing;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddDrawing()
    {
        AddOnline(new(GameID.draw, "猜猜畫畫", UIView.Draw_Main, "draw", static room => room.roomStatus.status switch
        {
            StatusID.waiting or StatusID.draw_end => UIView.Draw_Lobby,
            StatusID.setting => UIView.Draw_Setting,
            StatusID.playing => UIView.Draw_Playing,
            _ => UIView.None,
        })
        {
            Back = [(UIView.Draw_Lobby, [UIView.Draw_Setting, UIView.Draw_Result])],
        });
        AddOnline(new(GameID.draw_phone, "猜猜畫畫-傳聲筒", UIView.Draw_Main, "drawp", static room => room.roomStatus.status switch
        {
            StatusID.waiting => UIView.Draw_Lobby,
            StatusID.setting => UIView.Draw_Phone_Setting,
            StatusID.playing => UIView.Draw_Phone_Playing,
            StatusID.draw_phone_end => UIView.Draw_Phone_Result,
            _ => UIView.None,
        })
        {
            InvitedTexts = "draw",
            Back = [(UIView.Draw_Lobby, [UIView.Draw_Phone_Setting, UIView.Draw_Phone_Result])],
        });
        Add(UIView.Draw_Main, () => new DrawMainComponent());
        AddStep(UIView.Draw_Lobby, () => new DrawLobbyComponent());
        AddStep(UIView.Draw_Phone_Setting, () => new DrawPhoneSettingComponent());
        Add(UIView.Draw_Phone_Playing, () => new DrawPhonePlayingComponent());
        Add(UIView.Draw_Phone_Result, () => new DrawPhoneResultComponent());
    }
}
