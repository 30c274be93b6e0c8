using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>Players to choose from, as many as there may be.</summary>
sealed class PlayerPicks : Widget
{
    const float Gap = 20, Under = 52, Largest = 190;

    public PlayerPicks() => Anchor = Anchor.FillMiddle;

    public void Show(IEnumerable<Wolf.Player> players, Action<Wolf.Player> pick)
    {
        Clear();
        foreach (var player in players)
            Add(new Pick(player) { Name = $"pick {player.name}", Tapped = () => pick(player) });
        Relayout();
    }

    int Columns => Children.Count switch { <= 6 => Math.Max(1, Children.Count), <= 12 => (Children.Count + 1) / 2, _ => 6 };

    float Side(float width) => Math.Min(Children.Count <= 12 ? Largest : 112, (width - (Columns - 1) * Gap) / Columns);

    protected override float HeightFor(float width) => Children.Count == 0 ? 0 : (Children.Count + Columns - 1) / Columns * (Side(width) + Under + Gap) - Gap;

    protected override void ArrangeChildren()
    {
        var (columns, side) = (Columns, Side(Size.X));
        for (var i = 0; i < Children.Count; i++)
        {
            var inRow = Math.Min(columns, Children.Count - i / columns * columns);
            var x = (i % columns - (inRow - 1) / 2f) * Math.Min((Size.X + Gap) / columns, side + 2 * Gap);
            PlaceChild((Widget)Children[i], new Vector2(x, Size.Y / 2 - i / columns * (side + Under + Gap) - (side + Under) / 2), new Vector2(side, side + Under));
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

        protected override void FaceMoved() => face.Shift = name.Shift = new Vector2(0, -6 * Pressing);

        protected override void ArrangeChildren()
        {
            PlaceChild(face, new Vector2(0, Under / 2), new Vector2(Size.X));
            PlaceChild(name, new Vector2(0, (Under - Size.Y) / 2 - 4), new Vector2(Size.X + 10, Under));
        }

        protected override void Draw(Painter p)
        {
            p.Box(0, 8, Size.X, Size.X, Theme.FieldRadius, Theme.PaperLedge);
            if (Pointing > 0)
                p.Box(-6, -6 + 6 * Pressing, Size.X + 12, Size.X + 12, Theme.FieldRadius + 6, Colours.Fade(Theme.Yolk, Pointing));
            DrawFocus(p, Theme.FieldRadius);
        }
    }
}
