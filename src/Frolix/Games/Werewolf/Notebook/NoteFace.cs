using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>The players side by side, to choose one: with their names where there is room for them.</summary>
sealed class NoteFaces : Widget
{
    const float Most = 168, Named = 132;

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
        var width = Math.Min(Most, Size.X / Math.Max(1, Children.Count));
        var i = 0;
        foreach (var face in Faces)
        {
            face.HasName = width >= Named;
            PlaceChild(face, new Vector2((i++ + .5f) * width - Size.X / 2, 0), new Vector2(width - 8, Size.Y));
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
        (uid, this.pid) = (player.uid, pid);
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

    float Face => Math.Min(Most, Size.X);

    protected override void FaceMoved() => avatar.Shift = new Vector2(0, -4 * Pressing);

    protected override void ArrangeChildren()
    {
        var middle = name.Active ? 18 : 0;
        PlaceChild(avatar, new Vector2(0, middle), new Vector2(Face));
        PlaceChild(number, new Vector2(8 - Face / 2, middle + Face / 2 - 8), new Vector2(Corner));
        PlaceChild(marker, new Vector2(Face / 2 - 12, middle - Face / 2 + 14), new Vector2(50));
        PlaceChild(name, new Vector2(0, middle - Face / 2 - 20), new Vector2(Size.X, 34));
    }

    protected override void Draw(Painter p)
    {
        var top = (Size.Y - Face) / 2 - (name.Active ? 18 : 0);
        float x = (Size.X - Face) / 2, ring = isChosen ? 8 : 5 * Pointing;
        if (ring > 0)
            p.Box(x - ring, top - ring, Face + 2 * ring, Face + 2 * ring, Face * .2f + ring, isChosen ? Theme.Yolk : Theme.Line);
        DrawFocus(p, Theme.FieldRadius);
    }
}
