using Frolix.Games.Drawing.Telephone;
using Frolix.Games.Drawing;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddDrawing()
    {
        AddOnline(Draw.Online);
        AddOnline(Draw.Phone);
        Add(UIView.Draw_Main, () => new DrawMainComponent());
        AddStep(UIView.Draw_Lobby, () => new DrawLobbyComponent());
        AddStep(UIView.Draw_Phone_Setting, () => new DrawPhoneSettingComponent());
        Add(UIView.Draw_Phone_Playing, () => new DrawPhonePlayingComponent());
        Add(UIView.Draw_Phone_Result, () => new DrawPhoneResultComponent());
    }
}
