using Frolix.Games.CardRing;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddCheers()
    {
        AddService(() => new FireGame());
        Add(UIView.Fire_Title, () => new FireComponent_Title());
        Add(UIView.Fire_Tutorial, () => new FireComponent_Tutorial());
        AddStep(UIView.Fire_Settings, () => new FireComponent_Setting());
        AddStep(UIView.Fire_Playing, () => new FireComponent_Playing());
    }
}
