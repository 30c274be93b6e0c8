using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The players side by side, to choose one: with their names where there is room for them,
/// in two rows when there are very many.
/// </summary>
sealed class NoteFaces : Widget
{
    const float Most = 168, Named = 132, Least = 76;

    public NoteFaces() => Height = NoteFace.High;

    public IEnumerable<NoteFace> Faces => Children.OfType<NoteFace>();

    /// <summary>Shows those who play, by their seats.</summary>
    public void Init(Action<NoteFace> tapped)
    {
        Clear();
        foreach (var info in user.room.d_playerInfos.Values.OrderBy(info => info.pid))
        {
            var face = new NoteFace(user.room.Player(info.uid), info.pid);
            face.Tapped = () => tapped(face);
            Add(face);
        }
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var count = Math.Max(1, Children.Count);
        var rows = Size.X / count < Least ? 2 : 1;
        var columns = (count + rows - 1) / rows;
        var cell = new Vector2(Math.Min(Most, Size.X / columns), Size.Y / rows);

        var i = 0;
        foreach (var face in Faces)
        {
            face.HasName = cell.X >= Named && rows == 1;
            face.IsSmall = rows > 1;
            PlaceChild(
                face,
                new Vector2((i % columns + .5f) * cell.X - Size.X / 2, ((rows - 1) / 2f - i / columns) * cell.Y),
                cell - new Vector2(8, 0));
            i++;
        }
    }
}

/// <summary>A player's face with the seat's number, and what the player at this machine takes them for.</summary>
sealed class NoteFace : Pressable
{
    public const float High = 122;
    const float Most = 84, Corner = 44;

    readonly Avatar avatar = new(Most);
    readonly Badge number = new(Corner);
    readonly SurfaceLabel name = new() { FontSize = Theme.Least, Heavy = true, MayBeCut = true };
    readonly Sprite marker = new() { Active = false };
    bool isChosen;

    public NoteFace(Wolf.Player player, int pid)
    {
        uid = player.uid;
        this.pid = pid;
        Name = $"Note {pid}";

        var picture = new PlayerPicture();
        avatar.Add(picture);
        picture.Show(player);
        name.Text = player.name;
        number.Add(new Label { Text = pid.ToString(CultureInfo.InvariantCulture), FontSize = 30, Heavy = true });

        Add(avatar);
        Add(number);
        Add(marker);
        Add(name);
    }

    public string uid { get; }

    public int pid { get; }

    public bool HasName
    {
        set => name.Active = value;
    }

    /// <summary>The number stands beside the face, where it hides nothing.</summary>
    public bool IsSmall { get; set; }

    public bool IsChosen
    {
        get => isChosen;
        set => Show(ref isChosen, value);
    }

    /// <param name="always">Also when there is none yet.</param>
    public void SetMarker(Wolf.JobID job, bool always)
    {
        marker.Active = always || job != Wolf.JobID.none;
        marker.Image = "marker/" + RolePictures.Face(job);
    }

    float Face => IsSmall ? Size.Y - 12 : Math.Min(Most, Size.X);

    Vector2 Middle => IsSmall
        ? new Vector2(-Corner / 2, 0)
        : new Vector2(0, name.Active ? 18 : 0);

    protected override void FaceMoved() => avatar.Shift = new Vector2(0, -4 * Pressing);

    protected override void ArrangeChildren()
    {
        var half = Face / 2;
        var toNumber = IsSmall ? new Vector2(half + Corner / 2, 0) : new Vector2(8 - half, half - 8);
        var toMarker = IsSmall ? new Vector2(8 - half, 8 - half) : new Vector2(half - 12, 14 - half);
        PlaceChild(avatar, Middle, new Vector2(Face));
        PlaceChild(number, Middle + toNumber, new Vector2(Corner));
        PlaceChild(marker, Middle + toMarker, new Vector2(IsSmall ? 38 : 50));
        PlaceChild(name, Middle - new Vector2(0, half + 20), new Vector2(Size.X, 34));
    }

    protected override void Draw(Painter p)
    {
        var top = (Size.Y - Face) / 2 - Middle.Y;
        var x = (Size.X - Face) / 2 + Middle.X;
        var ring = isChosen ? 8 : 5 * Pointing;
        if (ring > 0)
            p.Box(x - ring, top - ring, Face + 2 * ring, Face + 2 * ring, Face * .2f + ring, isChosen ? Theme.Yolk : Theme.Line);
        DrawFocus(p, Theme.FieldRadius);
    }
}
