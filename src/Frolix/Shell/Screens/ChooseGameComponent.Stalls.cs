using Frolix.Framework;

namespace Frolix.Shell;

public sealed partial class ChooseGameComponent
{
    StallCard CreateCard(Stall stall)
    {
        if (stall.Buttons is [{ Key: "" } only])
            return new StallCard(stall, Front(only.Tapped));

        var hue = Theme.Game(stall.Art);
        return new StallCard(
            stall,
            Front(() => OpenBack(stall.Art)),
            [Back(stall.Art, stall.Key, stall.Buttons), .. stall.Backs.Select(b => Back(b.Name, b.Key, b.Buttons))]);

        GameStall Front(Action tapped) => new(stall.Art, stall.Key, stall.CreatePicture()) { Name = stall.Name, Tapped = tapped };

        StallBack Back(string name, string key, StallButton[] buttons) =>
            new(name, hue, key, buttons.Select(button => new PaperButton(button.Key, button.Icon)
            {
                Name = button.Name,
                Tapped = button.TargetBack.Length > 0 ? () => OpenBack(button.TargetBack) : button.Tapped,
            }));
    }
}
