using Frolix.Games.CardRing;

namespace Frolix.Shell;

static partial class Views
{
    static void AddCheers()
    {
        AddStall(new("btn_fire", "cheers", "ChooseGame_fire",
            () => new CardsPicture("stall/beer")
                .AddCard(88, 126, 108, 158, 14, new FlipCard("ui/card-back", "stall/card-king"))
                .AddCard(158, 118, 108, 158, -5, new FlipCard("ui/card-back", "stall/card-eight")),
            StallButton.CreateForView("", "", "", UIView.Fire_Tutorial)));

        AddService(() => new FireGame());
        Add(UIView.Fire_Title, () => new FireComponent_Title());
        Add(UIView.Fire_Tutorial, () => new FireComponent_Tutorial());
        AddStep(UIView.Fire_Settings, () => new FireComponent_Setting());
        AddStep(UIView.Fire_Playing, () => new FireComponent_Playing());
    }
}
