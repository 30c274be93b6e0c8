using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;
using Frolix.Tools;

namespace Frolix.Devtools.Samples;

/// <summary>The decision wheel and the dice.</summary>
static class WheelAndDiceSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("Dice/five", () => Open<DiceComponent>(UIView.Dice)),
        new("Dice/two-locked", () => Later(1, Open<DiceComponent>(UIView.Dice), dice =>
        {
            dice.l_dices[1].Lock(true);
            dice.l_dices[3].Lock(true);
            dice.AddForce();
        })),
        new("Dice/rolling", () => Later(0, Open<DiceComponent>(UIView.Dice), dice => Repeat(1.2, dice.AddForce))),
        new("Wheel/first-time", () => Open<WheelComponent>(UIView.Wheel)),
        new("Wheel/forfeits", () => Later(0, Open<WheelComponent>(UIView.Wheel), wheel => wheel.SetIndex(1))),
        new("Wheel/chances", () => Later(0, Open<WheelComponent>(UIView.Wheel), wheel => wheel.ShowPortion(true))),
        new("Wheel/many", () =>
        {
            var wheel = new WheelData
            {
                name = "今晚邊個洗碗",
                l_entries = [.. Enumerable.Range(1, 17).Select(i => new WheelDataEntry { name = $"阿樂 {i}", weight = i % 4 + .2f })],
            };
            user.data.wheel = Json.Write(new List<WheelData> { wheel });
            Open<WheelComponent>(UIView.Wheel);
        }),
        new("Wheel/long-result", () => Later(0, Open<WheelComponent>(UIView.Wheel), wheel =>
        {
            wheel.SetIndex(1);
            wheel.wheel.l_entries.ForEach(e => e.name = "Introduce yourself for 30 seconds");
            wheel.d_debug();
        })),
        new("Wheel/result", () => Later(0, Open<WheelComponent>(UIView.Wheel), wheel => wheel.d_debug())),
        new("Wheel/spinning", () => Later(0, Open<WheelComponent>(UIView.Wheel), wheel => Repeat(.5, () =>
        {
            // Presses both buttons. Only one of them is available.
            wheel.d_debug();
            wheel.d_restart();
        }))),
    ];

    static T Open<T>(UIView view) where T : GenericMenuViewComponent
    {
        JUtils.Random.Seed(4);
        user.menu.AddViewOnTop(UIView.ChooseGame, true, false);
        user.menu.AddViewOnTop(view, false, false);
        return user.menu.Screen<T>(view);
    }

    /// <summary>Calls the action some seconds after the screen has opened.</summary>
    static void Later<T>(double seconds, T screen, Action<T> action) where T : GenericMenuViewComponent =>
        user.menu.AfterTweening(() => new Sequence(unscaled: true).Wait(seconds).Call(() => action(screen)));

    /// <summary>Calls the action now, and again after each interval.</summary>
    static void Repeat(double seconds, Action action)
    {
        action();
        new Sequence(unscaled: true).Wait(seconds).Call(() => Repeat(seconds, action));
    }
}
