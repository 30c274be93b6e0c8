using Frolix.Tools;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddWheelAndDice()
    {
        Add(UIView.Wheel, () => new WheelComponent());
        Add(UIView.Dice, () => new DiceComponent());
    }
}
