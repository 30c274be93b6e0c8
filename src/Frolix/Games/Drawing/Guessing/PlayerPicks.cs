using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>Players to choose from, as many as there may be.</summary>
sealed class PlayerPicks : Widget
{
    const float Gap = 20, Under = 52, Largest = 190, Small = 112;

    /// <summary>Twelve letters fit below a face.</summary>
    const float Apart = 216;

    public PlayerPicks() => Anchor = Anchor.FillMiddle;

    public void Show(IEnumerable<Wolf.Player> players, Action<Wolf.Player> pick)
    {
        Clear();
        foreach (var player in players)
            Add(new Pick(player) { Name = $"pick {player.name}", Tapped = () => pick(player) });
        Relayout();
    }

    int Rows => Children.Count switch { <= 6 => 1, <= 12 => 2, _ => 3 };

    int Columns => Math.Max(1, (Children.Count + Rows - 1) / Rows);

    float Side => Rows < 3 ? Largest : Small;

    /// <summary>How wide they stand.</summary>
    public float Wide => Columns * Apart;

    protected override float HeightFor(float width) => Rows * (Side + Under + Gap) - Gap;

    protected override void ArrangeChildren()
    {
        var columns = Columns;
        var side = Side;
        var apart = Math.Min(Apart, Size.X / columns);
        for (var i = 0; i < Children.Count; i++)
        {
            var inRow = Math.Min(columns, Children.Count - i / columns * columns);
            var at = new Vector2(
                (i % columns - (inRow - 1) / 2f) * apart,
                Size.Y / 2 - i / columns * (side + Under + Gap) - (side + Under) / 2);
            PlaceChild((Widget)Children[i], at, new Vector2(apart - 6, side + Under));
        }
    }

    sealed class Pick : Pressable
    {
        readonly Avatar face = new();
        readonly Label name;

        public Pick(Wolf.Player player)
        {
            var picture = new PlayerPicture();
            face.Add(picture);
            picture.Show(player);
            Add(face);
            Add(name = new Label { Text = player.name, FontSize = Theme.Small, Heavy = true, Colour = Theme.Ink, MayBeCut = true });
        }

        float Side => Size.Y - Under;

        protected override void FaceMoved() => face.Shift = name.Shift = new Vector2(0, -6 * Pressing);

        protected override void ArrangeChildren()
        {
            PlaceChild(face, new Vector2(0, Under / 2), new Vector2(Side));
            PlaceChild(name, new Vector2(0, (Under - Size.Y) / 2 - 4), new Vector2(Size.X, Under));
        }

        protected override void Draw(Painter p)
        {
            var left = (Size.X - Side) / 2;
            p.Box(left, 8, Side, Side, Theme.FieldRadius, Theme.PaperLedge);
            if (Pointing > 0)
                p.Box(left - 6, -6 + 6 * Pressing, Side + 12, Side + 12, Theme.FieldRadius + 6, Colours.Fade(Theme.Yolk, Pointing));
            DrawFocus(p, Theme.FieldRadius);
        }
    }
}
