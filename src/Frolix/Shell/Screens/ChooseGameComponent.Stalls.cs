using Frolix.Framework;

namespace Frolix.Shell;

public sealed partial class ChooseGameComponent
{
    StallCard Make(Stall stall)
    {
        if (stall.Ways is [{ Key: "" } only])
            return new StallCard(stall, Front(only.Go));

        var hue = Theme.Game(stall.Art);
        return new StallCard(
            stall,
            Front(() => Choose(stall.Art)),
            [Back(stall.Art, stall.Key, stall.Ways), .. stall.Backs.Select(b => Back(b.Name, b.Key, b.Ways))]);

        GameStall Front(Action tapped) => new(stall.Art, stall.Key, stall.Picture()) { Name = stall.Name, Tapped = tapped };

        StallBack Back(string name, string key, Way[] ways) =>
            new(name, hue, key, ways.Select(way => new PaperButton(way.Key, way.Icon)
            {
                Name = way.Name,
                Tapped = way.Back.Length > 0 ? () => Choose(way.Back) : way.Go,
            }));
    }
}
