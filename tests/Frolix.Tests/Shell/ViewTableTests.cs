using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Mastermind;
using Frolix.Online;
using Frolix.Shell;

namespace Frolix.Tests.Shell;

/// <summary>What a game adds to the app.</summary>
public sealed class ViewTableTests
{
    sealed class OwnCard : PlainScreen;

    [Fact]
    public void A_layer_belongs_to_each_of_its_views_and_lies_over_them()
    {
        var table = new ViewTable();
        table.AddLayer(() => new OwnCard(), UIView.Wolf_Choose_Card, UIView.Wolf_Playing);
        table.AddStep(UIView.Wolf_Choose_Card, () => new PlainScreen());
        table.Add(UIView.Wolf_Playing, () => new PlainScreen());
        table.Add(UIView.Wolf_Deck, () => new PlainScreen());

        Assert.Equal(
            ["Wolf_Choose_Card OwnCard", "Wolf_Playing OwnCard", "Wolf_Deck"],
            table.Classes.Select(c => string.Join(' ', c.l_components)));
        Assert.IsType<OwnCard>(table.Make(nameof(OwnCard)));
        Assert.Equal(
            (GenericMenuViewComponent.FromRight, GenericMenuViewComponent.FromBelow),
            (table.Make("Wolf_Choose_Card")!.WayOn, table.Make("Wolf_Playing")!.WayOn));
        Assert.False(table.Exist(UIView.Wolf_Setting));
    }

    [Fact]
    public void No_game_has_forgotten_anything()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english" });
        using (stage.Platform.Enter())
            Assert.True(!Views.Faults().Any(), string.Join('\n', Views.Faults()));
    }

    sealed class SettingsWithDeck() : OnlineSettingComponent(MM.Online with { Extras = () => [new IconButton("mic") { Name = "voice" }] })
    {
        public int Opened;

        protected override void StartGame() { }

        protected override IReadOnlyList<Widget> Extras() =>
            [new IconButton("rules") { Name = "deck", Tapped = () => Opened++ }, .. base.Extras()];
    }

    [Fact]
    public void A_settings_page_adds_buttons_to_its_header()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "MM_Lobby/alone" });
        stage.Run(2);
        using (stage.Platform.Enter())
        {
            user.menu.viewController.ComponentFactory = name =>
                name == nameof(UIView.MM_Setting) ? new SettingsWithDeck() : Views.Make(name);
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
