using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>Everybody at the table, with a lamp behind those who have handed in.</summary>
sealed class PhoneCrew : Widget
{
    const float Gap = 16, Largest = 128;

    readonly Dictionary<string, (Avatar Face, PlayerPicture Picture)> faces = [];

    public PhoneCrew() => Anchor = Anchor.FillBottom;

    public void Show()
    {
        var room = user.room;
        var seated = room.d_playerInfos.Values.OrderBy(info => info.pid).Select(info => info.uid).ToArray();
        foreach (var gone in faces.Keys.Except(seated).ToArray())
        {
            faces.Remove(gone, out var face);
            face.Face.Destroy();
        }
        foreach (var uid in seated)
        {
            if (!faces.TryGetValue(uid, out var face))
            {
                var picture = new PlayerPicture();
                faces[uid] = face = (new Avatar { Components = [picture] }, picture);
                Add(face.Face);
            }
            face.Picture.Show(room.Player(uid));
            face.Face.Grey = room.IsAbsent(uid);
            face.Face.Lamp = room.HasFinished_DrawPhone(uid) ? LampState.On : LampState.Off;
        }
    }

    (int Columns, float Side) Plan(float width)
    {
        var columns = faces.Count switch { <= 8 => 4, <= 15 => 5, _ => 6 };
        return (columns, Math.Min(Largest, (width - Gap * (columns - 1)) / columns));
    }

    protected override float HeightFor(float width)
    {
        var (columns, side) = Plan(width);
        return (faces.Count + columns - 1) / columns * (side + Gap) - Gap;
    }

    protected override void ArrangeChildren()
    {
        var (columns, side) = Plan(Size.X);
        var i = 0;
        foreach (var (face, _) in faces.Values)
        {
            PlaceChild(face, new Vector2(i % columns * (side + Gap) + side / 2 - Size.X / 2, Size.Y / 2 - i / columns * (side + Gap) - side / 2), new Vector2(side));
            i++;
        }
    }
}
