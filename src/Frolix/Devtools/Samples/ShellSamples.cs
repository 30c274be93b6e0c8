using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Devtools.Samples;

/// <summary>Title, game chooser, dialogs, settings.</summary>
static class ShellSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("ChooseGame/all", () => OpenChooser(_ => true)),
        new("ChooseGame/built", () => OpenChooser(Views.Exist)),
        new("ChooseGame/open", () => OpenChooser(_ => true, "1")),
        new("ChooseGame/tools-open", () => OpenChooser(_ => true, "6")),
    ];

    static void OpenChooser(Func<UIView, bool> offers, string stall = "")
    {
        var hub = MenuController.Instance!;
        hub.viewController.ComponentFactory = name => name == "ChooseGame" ? new ChooseGameComponent { Offers = offers } : Views.Make(name);
        hub.AddViewOnTop(UIView.ChooseGame, true, false);
        hub.AfterTweening(() => hub.Screen<ChooseGameComponent>(UIView.ChooseGame).PlayAnim(stall));
    }
}
