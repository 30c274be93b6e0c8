using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Tools;

/// <summary>
/// The wheel and the dice, for the headers of games that are played at a table.
/// They open over the screen and lead back to it.
/// </summary>
static class TableTools
{
    public static IReadOnlyList<IconButton> Buttons() =>
    [
        new("wheel") { Name = "btn_wheel", Type = nameof(UIBtn.Wheel) },
        new("dice") { Name = "btn_dice", Type = nameof(UIBtn.Dice) },
    ];
}
