using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.CardRing;
using Frolix.Shell;

namespace Frolix.Devtools.Samples;

/// <summary>Ring of Fire, from the title to the last king.</summary>
static class CardRingSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("Fire_Title/start", () => user.menu.AddViewOnTop(UIView.Fire_Title, true, false)),
        new("Fire_Tutorial/start", Tutorial),
        new("Fire_Settings/classic", () => Settings(0)),
        new("Fire_Settings/own", () => Settings(1)),
        new("Fire_Playing/dealing", () => Play(0, _ => { })),
        new("Fire_Playing/ring", () => Play(.7, table => table.DealAtOnce())),
        new("Fire_Playing/no-alcohol", () => Play(.7, table => table.DealAtOnce(), set: 1)),
        new("Fire_Playing/rule", () => Dealt(table => Draw(Find(table, 9)))),
        new("Fire_Playing/two-kings", () => Dealt(table => DrawAll(table, [Find(table, 13), Find(table, 13, 1), Find(table, 5)]))),
        new("Fire_Playing/last-king", () => Dealt(table => DrawAll(table, [.. table.l_cards.Where(c => c.data.number == 13)], readsLast: false))),
        new("Fire_Playing/broken", () => Dealt(table => DrawAll(table, [.. table.l_cards.OrderByDescending(c => c.Place.Middle.X).Take(6)]))),
    ];

    static void Tutorial()
    {
        JUtils.Random.Seed(4);
        user.menu.AddViewOnTop(UIView.ChooseGame, true, false);
        user.menu.AddViewOnTop(UIView.Fire_Tutorial, true, false);
    }

    static void Settings(int set)
    {
        Tutorial();
        user.menu.FireTutorial_Start();
        FireGame.Instance.SetRule(set);
    }

    static void Play(double later, Action<FireComponent_Playing> then, int set = 0)
    {
        Settings(set);
        var table = user.menu.Screen<FireComponent_Playing>(UIView.Fire_Playing);
        table.Init();
        user.menu.AddViewOnTop(UIView.Fire_Playing, true, false);
        user.menu.AfterTweening(() => new Sequence(unscaled: true).Wait(later).Call(() => then(table)));
    }

    static void Dealt(Action<FireComponent_Playing> then) => Play(.7, table =>
    {
        table.DealAtOnce();
        then(table);
    });

    static FireCard Find(FireComponent_Playing table, int number, int pattern = 0) =>
        table.l_cards.First(c => c.data == new FireCardData(number, pattern));

    static void Draw(FireCard card)
    {
        card.OnSelected(card);
        card.Position *= 1.3f;
        card.LetGo();
    }

    /// <summary>Draws the cards one after another, and closes each rule immediately.</summary>
    static void DrawAll(FireComponent_Playing table, FireCard[] cards, bool readsLast = true)
    {
        if (cards.Length == 0 || FireGame.Instance.b_breakBridge)
            return;
        Draw(cards[0]);
        new Sequence(unscaled: true).Wait(1.25).Call(() =>
        {
            if (cards.Length > 1 || readsLast)
                table.ShowedCard();
            DrawAll(table, cards[1..], readsLast);
        });
    }
}
