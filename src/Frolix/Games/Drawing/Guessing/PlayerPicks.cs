using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>A grid of players to choose from, for any number of players.</summary>
sealed class PlayerPicks : Widget
{
    const float Gap = 20, NameHeight = 52, MaxFaceSize = 190, MinFaceSize = 112;

    /// <summary>Wide enough for a name of twelve letters.</summary>
    const float PickDistance = 216;

    public PlayerPicks() => Anchor = Anchor.FillMiddle;

    public void Show(IEnumerable<Wolf.Player> players, Action<Wolf.Player> onPicked)
    {
        Clear();
        foreach (var player in players)
            Add(new Pick(player) { Name = $"pick_{Children.Count + 1}", Tapped = () => onPicked(player) });
        Relayout();
    }

    int Rows => Children.Count switch { <= 6 => 1, <= 12 => 2, _ => 3 };

    int Columns => Math.Max(1, (Children.Count + Rows - 1) / Rows);

    float FaceSize => Rows < 3 ? MaxFaceSize : MinFaceSize;

    public float TotalWidth => Columns * PickDistance;

    protected override float HeightFor(float width) => Rows * (FaceSize + NameHeight + Gap) - Gap;

    protected override void ArrangeChildren()
    {
        var columns = Columns;
        var faceSize = FaceSize;
        var distance = Math.Min(PickDistance, Size.X / columns);
        for (var i = 0; i < Children.Count; i++)
        {
            var picksInRow = Math.Min(columns, Children.Count - i / columns * columns);
            var position = new Vector2(
                (i % columns - (picksInRow - 1) / 2f) * distance,
                Size.Y / 2 - i / columns * (faceSize + NameHeight + Gap) - (faceSize + NameHeight) / 2);
            PlaceChild((Widget)Children[i], position, new Vector2(distance - 6, faceSize + NameHeight));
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
            Add(name = new Label { Text = player.name, FontSize = Theme.Small, Heavy = true, Colour = Theme.Ink, AllowsTruncation = true });
        }

        float FaceSize => Size.Y - NameHeight;

        protected override void OnAppearanceChanged() => face.Shift = name.Shift = new Vector2(0, -6 * PressProgress);

        protected override void ArrangeChildren()
        {
            PlaceChild(face, new Vector2(0, NameHeight / 2), new Vector2(FaceSize));
            PlaceChild(name, new Vector2(0, (NameHeight - Size.Y) / 2 - 4), new Vector2(Size.X, NameHeight));
        }

        protected override void Draw(Painter p)
        {
            var left = (Size.X - FaceSize) / 2;
            p.Box(left, 8, FaceSize, FaceSize, Theme.FieldRadius, Theme.PaperLedge);
            if (HoverProgress > 0)
            {
                p.Box(
                    left - 6, -6 + 6 * PressProgress, FaceSize + 12, FaceSize + 12, Theme.FieldRadius + 6,
                    Colours.Fade(Theme.Yolk, HoverProgress));
            }

            DrawFocus(p, Theme.FieldRadius);
        }
    }
}
