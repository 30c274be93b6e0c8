using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>The chains, each with the player who began it. After the show, a tap opens a chain.</summary>
sealed class PhoneChainList : Widget
{
    const float MaxRowHeight = 136, MaxRowHeightInTwoColumns = 96, Gap = 12;
    const int MaxRowsInOneColumn = 8;

    readonly List<PhoneChainRow> rows = [];

    public PhoneChainList() => Anchor = Anchor.Fill;

    public void Init(PhoneAlbum album, Action<PhoneChain> onChosen)
    {
        Clear();
        rows.Clear();
        foreach (var chain in album.Chains)
        {
            var row = new PhoneChainRow(chain.Steps[0].Player) { Name = $"chain_{chain.Number}", Tapped = () => onChosen(chain) };
            rows.Add(row);
            Add(row);
        }
    }

    /// <param name="current">The chain that is shown; null if there is none.</param>
    public void Show(PhoneChain? current, bool canChoose)
    {
        for (var i = 0; i < rows.Count; i++)
            rows[i].Show(isCurrent: i + 1 == current?.Number, canChoose);
    }

    protected override void ArrangeChildren()
    {
        var columns = rows.Count > MaxRowsInOneColumn ? 2 : 1;
        var rowsPerColumn = (rows.Count + columns - 1) / columns;
        if (rowsPerColumn == 0)
            return;

        var maxHeight = columns == 1 ? MaxRowHeight : MaxRowHeightInTwoColumns;
        var cell = new Vector2((Size.X + Gap) / columns, Math.Min(maxHeight, (Size.Y + Gap) / rowsPerColumn));
        for (var i = 0; i < rows.Count; i++)
        {
            var x = (i / rowsPerColumn + .5f) * cell.X - (Size.X + Gap) / 2;
            var y = Size.Y / 2 - (i % rowsPerColumn + .5f) * cell.Y + Gap / 2;
            PlaceChild(rows[i], new Vector2(x, y), cell - new Vector2(Gap));
        }
    }
}

/// <summary>A chain, represented by the player who began it.</summary>
sealed class PhoneChainRow : Pressable
{
    readonly Avatar face = new();
    readonly Label lbl_name =
        new() { FontSize = Theme.Body, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left, AllowsTruncation = true };
    bool isCurrent;

    public PhoneChainRow(Wolf.Player player)
    {
        var picture = new PlayerPicture();
        face.Add(picture);
        picture.Show(player);
        lbl_name.Text = player.name;
        Add(face);
        Add(lbl_name);
    }

    public void Show(bool isCurrent, bool canChoose)
    {
        SetAndRedraw(ref this.isCurrent, isCurrent);
        Enabled = canChoose;
        lbl_name.Colour = canChoose || isCurrent ? Theme.Ink : Theme.OffText;
    }

    protected override void ArrangeChildren()
    {
        var faceSize = Size.Y - 16;
        var left = 8 + faceSize + 16;
        face.Radius = faceSize * .26f;
        lbl_name.FontSize = faceSize > 80 ? Theme.Lead : Theme.Body;
        PlaceChild(face, new Vector2(8 + faceSize / 2 - Size.X / 2, 0), new Vector2(faceSize));
        PlaceChild(lbl_name, new Vector2((left - 12) / 2, 0), new Vector2(Size.X - left - 12, Size.Y));
    }

    protected override void Draw(Painter p)
    {
        var colour = isCurrent ? Theme.Yolk
            : Enabled ? Theme.HueOf(this).Tint
            : Theme.PaperStripe;
        p.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, Colours.Mix(colour, Theme.Ink, .12f * PressProgress));
        DrawFocus(p, Theme.FieldRadius);
    }
}
