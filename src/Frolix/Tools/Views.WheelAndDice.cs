using Frolix.Tools;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddWheelAndDice() => Add(UIView.Dice, () => new DiceComponent());
}
