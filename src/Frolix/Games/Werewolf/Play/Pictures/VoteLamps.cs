using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>A row of lamps, one for each player who can vote. A lamp is lit after its player has voted.</summary>
sealed class VoteLamps : Widget
{
    const float LampGap = 16, LampSize = 120;
    readonly Row row = new() { Gap = LampGap };

    public VoteLamps()
    {
        Height = 100;
        Add(row);
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        row.Zoom = Math.Min(1, Size.X / row.Measure().X);
        PlaceChild(row, default, row.Measure());
    }

    public void Show(IReadOnlyList<bool> voted)
    {
        if (row.Children.Count != voted.Count)
        {
            row.Clear();
            for (var i = 0; i < voted.Count; i++)
                row.Add(new Lamp(LampSize));
            Relayout();
        }

        for (var i = 0; i < voted.Count; i++)
            ((Lamp)row.Children[i]).IsOn = voted[i];
    }
}
