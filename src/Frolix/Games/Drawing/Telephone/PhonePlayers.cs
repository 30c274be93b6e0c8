using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>
/// The players, with a lamp behind each player who has handed in the work.
/// In the large version, players who are still working bob up and down.
/// </summary>
sealed class PhonePlayers : Widget
{
    const float Gap = 16, BobHeight = 10, MaxFaceSizeInTwoRows = 118;
    const float BobPeriod = 1.6f;

    readonly Dictionary<string, PhoneFace> faces = [];
    readonly int facesPerRow;
    readonly float maxFaceSize;
    readonly bool isLarge;
    float time;

    /// <param name="facesPerRow">How many faces a row has. With many players it has more.</param>
    /// <param name="maxFaceSize">The size of a face if there is enough space.</param>
    public PhonePlayers(int facesPerRow, float maxFaceSize, bool isLarge = false)
    {
        this.facesPerRow = facesPerRow;
        this.maxFaceSize = maxFaceSize;
        this.isLarge = isLarge;
        Anchor = Anchor.FillMiddle;
        if (isLarge)
            Add(new WhenShown(StartAnimating));
    }

    public void Show()
    {
        var room = user.room;
        var rules = new PhoneRules(room);
        var seated = rules.SeatedPlayers.OrderBy(info => info.pid).Select(info => info.uid).ToArray();

        // A new game gives the players new seats.
        if (!faces.Keys.SequenceEqual(seated))
        {
            foreach (var face in faces.Values)
                face.Destroy();
            faces.Clear();
        }

        foreach (var uid in seated)
        {
            if (!faces.TryGetValue(uid, out var face))
                Add(faces[uid] = face = new PhoneFace(isLarge));
            face.Show(room.Player(uid), rules.HasFinished(uid), room.IsAbsent(uid));
        }
    }

    /// <summary>Whether the large version needs two rows.</summary>
    public bool NeedsTwoRows => faces.Count > 12;

    /// <summary>
    /// The number of columns and the size of a face.
    /// With more players there are more columns, and the faces are smaller.
    /// </summary>
    (int Columns, float FaceSize) PlanLayout(float width)
    {
        if (isLarge)
        {
            var columnCount = NeedsTwoRows ? (faces.Count + 1) / 2 : Math.Max(1, faces.Count);
            return (columnCount, Math.Min(NeedsTwoRows ? MaxFaceSizeInTwoRows : maxFaceSize, (width + Gap) / columnCount - Gap));
        }

        var columns = faces.Count <= 2 * facesPerRow ? facesPerRow
            : faces.Count <= 3 * (facesPerRow + 1) ? facesPerRow + 1
            : facesPerRow + 2;
        columns = Math.Max(1, Math.Min(columns, faces.Count));
        return (columns, Math.Min(maxFaceSize, (width - Gap * (columns - 1)) / columns));
    }

    protected override float HeightFor(float width)
    {
        var (columns, faceSize) = PlanLayout(width);
        return (faces.Count + columns - 1) / columns * (faceSize + Gap) - Gap;
    }

    protected override void ArrangeChildren()
    {
        var (columns, faceSize) = PlanLayout(Size.X);
        // In the large version the faces are centred, and many faces use more of the width.
        var distance = isLarge && NeedsTwoRows ? Math.Min(Size.X / columns, 1.35f * faceSize) : faceSize + Gap;
        var left = isLarge ? -((columns - 1) * distance + faceSize) / 2 : -Size.X / 2;

        var i = 0;
        foreach (var face in faces.Values)
        {
            var x = left + i % columns * distance + faceSize / 2;
            var y = Size.Y / 2 - i / columns * (faceSize + Gap) - faceSize / 2;
            PlaceChild(face, new Vector2(x, y), new Vector2(faceSize));
            i++;
        }
    }

    /// <summary>Players who are still working bob up and down.</summary>
    protected override bool Animate(float seconds)
    {
        if (Platform.Current.Input.IsUnattended)
            return true;
        time += seconds;

        var i = 0;
        foreach (var face in faces.Values)
        {
            if (!face.IsBusy)
            {
                face.Shift = Vector2.Zero;
                continue;
            }
            face.Shift = new Vector2(0, BobHeight * MathF.Sin((time / BobPeriod - i * .16f) * MathF.Tau));
            i++;
        }
        return true;
    }
}

/// <summary>The face of one player.</summary>
sealed class PhoneFace : Widget
{
    readonly Avatar face = new();
    readonly PlayerPicture picture = new();
    readonly Badge? checkMark;

    /// <param name="hasCheckMark">Whether a check mark shows that the player is done.</param>
    public PhoneFace(bool hasCheckMark)
    {
        face.Add(picture);
        Add(face);
        if (hasCheckMark)
            Add(checkMark = new Badge(54) { Anchor = Anchor.BottomRight, X = 10, Y = -10, Icon = "check", Fill = Theme.Jade });
    }

    public bool IsBusy { get; private set; }

    protected override void ArrangeChildren()
    {
        base.ArrangeChildren();
        face.Radius = Size.X * .16f;
        PlaceChild(face, Vector2.Zero, Size);
    }

    public void Show(Room.Wolf.Player player, bool isDone, bool isAbsent)
    {
        picture.Show(player);
        face.IsGrey = isAbsent;
        face.Lamp = isDone ? LampState.On : LampState.Off;
        IsBusy = !isDone && !isAbsent;
        checkMark?.Active = isDone;
    }
}
