using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Mastermind;
using Frolix.Online;
using Frolix.Shell;

namespace Frolix.Tests.Shell;

/// <summary>The screens and services that games add to the app.</summary>
public sealed class ViewTableTests
{
    sealed class CardLayer : PlainScreen;

    [Fact]
    public void A_layer_is_shown_above_each_of_its_views()
    {
        var table = new ViewTable();
        table.AddLayer(() => new CardLayer(), UIView.Wolf_Choose_Card, UIView.Wolf_Playing);
        table.AddStep(UIView.Wolf_Choose_Card, () => new PlainScreen());
        table.Add(UIView.Wolf_Playing, () => new PlainScreen());
        table.Add(UIView.Wolf_Deck, () => new PlainScreen());

        Assert.Equal(
            ["Wolf_Choose_Card CardLayer", "Wolf_Playing CardLayer", "Wolf_Deck"],
            table.ViewClasses.Select(c => string.Join(' ', c.l_components)));
        Assert.IsType<CardLayer>(table.CreateScreen(nameof(CardLayer)));
        Assert.Equal(
            (GenericMenuViewComponent.FromRight, GenericMenuViewComponent.FromBelow),
            (table.CreateScreen("Wolf_Choose_Card")!.ForwardOffset, table.CreateScreen("Wolf_Playing")!.ForwardOffset));
        Assert.False(table.HasScreen(UIView.Wolf_Setting));
    }

    [Fact]
    public void All_games_are_registered_completely()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english" });
        using (stage.Platform.Enter())
            Assert.True(!Views.Faults().Any(), string.Join('\n', Views.Faults()));
    }

    sealed class SettingsWithDeck() : OnlineSettingComponent(
        MM.Online with { CreateExtraButtons = () => [new IconButton("mic") { Name = "voice" }] })
    {
        public int Opened;

        protected override void StartGame() { }

        protected override IReadOnlyList<Widget> CreateExtraButtons() =>
            [new IconButton("help") { Name = "deck", Tapped = () => Opened++ }, .. base.CreateExtraButtons()];
    }

    [Fact]
    public void A_settings_page_can_add_buttons_to_its_header()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "MM_Lobby/alone" });
        stage.Run(2);
        using (stage.Platform.Enter())
        {
            user.menu.viewController.ComponentFactory = name =>
                name == nameof(UIView.MM_Setting) ? new SettingsWithDeck() : Views.CreateScreen(name);
            user.room.roomStatus.status = Frolix.Room.Wolf.StatusID.setting;
            user.menu.Refresh();
        }
        stage.Run(2);
        stage.Tap("voice");
        stage.Tap("deck");
        using (stage.Platform.Enter())
            Assert.Equal(1, user.menu.Screen<SettingsWithDeck>(UIView.MM_Setting).Opened);
    }
}
