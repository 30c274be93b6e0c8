using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Tools;

/// <summary>
/// The wheel and the dice in a header, wherever people at a table may need them.
/// They open over the screen, and lead back to the same moment.
/// </summary>
static class TableTools
{
    public static IReadOnlyList<IconButton> Buttons() =>
    [
        new("wheel") { Name = "btn_wheel", Type = nameof(UIBtn.Wheel) },
        new("dice") { Name = "btn_dice", Type = nameof(UIBtn.Dice) },
    ];
}
