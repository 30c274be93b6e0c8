using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The faces of all players, for choosing one.
/// They have names if there is enough space. Very many faces are in two rows.
/// </summary>
sealed class NoteFacePicker : Widget
{
    const float MaxFaceWidth = 168, MinNamedWidth = 132, MinFaceWidth = 76;

    public NoteFacePicker() => Height = NoteFace.DefaultHeight;

    public IEnumerable<NoteFace> Faces => Children.OfType<NoteFace>();

    /// <summary>Shows the players of the game in the order of their seats.</summary>
    public void Init(Action<NoteFace> onTapped)
    {
        Clear();
        foreach (var info in user.room.d_playerInfos.Values.OrderBy(info => info.pid))
        {
            var face = new NoteFace(user.room.Player(info.uid), info.pid);
            face.Tapped = () => onTapped(face);
            Add(face);
        }
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var count = Math.Max(1, Children.Count);
        var rows = Size.X / count < MinFaceWidth ? 2 : 1;
        var columns = (count + rows - 1) / rows;
        var cell = new Vector2(Math.Min(MaxFaceWidth, Size.X / columns), Size.Y / rows);

        var i = 0;
        foreach (var face in Faces)
        {
            face.HasName = cell.X >= MinNamedWidth && rows == 1;
            face.IsSmall = rows > 1;
            PlaceChild(
                face,
                new Vector2((i % columns + .5f) * cell.X - Size.X / 2, ((rows - 1) / 2f - i / columns) * cell.Y),
                cell - new Vector2(8, 0));
            i++;
        }
    }
}

/// <summary>A player's face with the seat number, and the role that the player on this device has guessed.</summary>
sealed class NoteFace : Pressable
{
    public const float DefaultHeight = 122;
    const float MaxPictureSize = 84, BadgeSize = 44;

    readonly Avatar avatar = new(MaxPictureSize);
    readonly Badge numberBadge = new(BadgeSize);
    readonly SurfaceLabel nameLabel = new() { FontSize = Theme.MinFontSize, Heavy = true, AllowsTruncation = true };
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
        nameLabel.Text = player.name;
        numberBadge.Add(new Label { Text = pid.ToString(CultureInfo.InvariantCulture), FontSize = 30, Heavy = true });

        Add(avatar);
        Add(numberBadge);
        Add(marker);
        Add(nameLabel);
    }

    public string uid { get; }

    public int pid { get; }

    public bool HasName
    {
        set => nameLabel.Active = value;
    }

    /// <summary>Whether the seat number is beside the face, because it would cover a small face.</summary>
    public bool IsSmall { get; set; }

    public bool IsChosen
    {
        get => isChosen;
        set => SetAndRedraw(ref isChosen, value);
    }

    /// <param name="always">Whether the marker is visible even if no role was guessed.</param>
    public void SetMarker(Wolf.JobID job, bool always)
    {
        marker.Active = always || job != Wolf.JobID.none;
        marker.Image = "marker/" + RolePictures.NameOf(job);
    }

    float PictureSize => IsSmall ? Size.Y - 12 : Math.Min(MaxPictureSize, Size.X);

    Vector2 PictureCentre => IsSmall
        ? new Vector2(-BadgeSize / 2, 0)
        : new Vector2(0, nameLabel.Active ? 18 : 0);

    protected override void OnAppearanceChanged() => avatar.Shift = new Vector2(0, -4 * PressProgress);

    protected override void ArrangeChildren()
    {
        var half = PictureSize / 2;
        var toNumber = IsSmall ? new Vector2(half + BadgeSize / 2, 0) : new Vector2(8 - half, half - 8);
        var toMarker = IsSmall ? new Vector2(8 - half, 8 - half) : new Vector2(half - 12, 14 - half);
        PlaceChild(avatar, PictureCentre, new Vector2(PictureSize));
        PlaceChild(numberBadge, PictureCentre + toNumber, new Vector2(BadgeSize));
        PlaceChild(marker, PictureCentre + toMarker, new Vector2(IsSmall ? 38 : 50));
        PlaceChild(nameLabel, PictureCentre - new Vector2(0, half + 20), new Vector2(Size.X, 34));
    }

    protected override void Draw(Painter p)
    {
        var top = (Size.Y - PictureSize) / 2 - PictureCentre.Y;
        var x = (Size.X - PictureSize) / 2 + PictureCentre.X;
        var ring = isChosen ? 8 : 5 * HoverProgress;
        if (ring > 0)
        {
            p.Box(
                x - ring, top - ring, PictureSize + 2 * ring, PictureSize + 2 * ring,
                PictureSize * .2f + ring, isChosen ? Theme.Yolk : Theme.Line);
        }
        DrawFocus(p, Theme.FieldRadius);
    }
}
