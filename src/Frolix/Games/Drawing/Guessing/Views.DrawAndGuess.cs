using Frolix.Games.Drawing;
using Frolix.Games.Drawing.Guessing;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddDrawAndGuess()
    {
        AddService(() => new DrawController());
        AddStep(UIView.Draw_Setting, () => new DrawSettingComponent());
        Add(UIView.Draw_Playing, () => new DrawPlayingComponent());
        Add(UIView.Draw_Result, () => new DrawResultComponent());
    }
}
