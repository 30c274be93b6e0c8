using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>Everybody at the table, with a lamp behind those who have handed in. Large, it also shows who is still at it.</summary>
sealed class PhoneCrew : Widget
{
    const float Gap = 16, Rise = 10, LargestOfMany = 118;
    const float Period = 1.6f;

    readonly Dictionary<string, PhoneFace> faces = [];
    readonly int perLine;
    readonly float largest;
    readonly bool isLively;
    float time;

    /// <param name="perLine">How many stand side by side, unless there are so many that more have to.</param>
    /// <param name="largest">The size of a face when there is room.</param>
    public PhoneCrew(int perLine, float largest, bool isLively = false)
    {
        this.perLine = perLine;
        this.largest = largest;
        this.isLively = isLively;
        Anchor = Anchor.FillMiddle;
        if (isLively)
            Add(new WhenShown(StartAnimating));
    }

    public void Show()
    {
        var room = user.room;
        var rules = new PhoneRules(room);
        var seated = rules.Crew.OrderBy(info => info.pid).Select(info => info.uid).ToArray();

        // Another game seats them anew.
        if (!faces.Keys.SequenceEqual(seated))
        {
            foreach (var face in faces.Values)
                face.Destroy();
            faces.Clear();
        }

        foreach (var uid in seated)
        {
            if (!faces.TryGetValue(uid, out var face))
                Add(faces[uid] = face = new PhoneFace(isLively));
            face.Show(room.Player(uid), rules.HasFinished(uid), room.IsAbsent(uid));
        }
    }

    /// <summary>So many that they stand in two lines where they are the main thing.</summary>
    public bool IsMany => faces.Count > 12;

    /// <summary>Two lines at most where that keeps the faces large enough.</summary>
    (int Columns, float Side) Plan(float width)
    {
        if (isLively)
        {
            var across = IsMany ? (faces.Count + 1) / 2 : Math.Max(1, faces.Count);
            return (across, Math.Min(IsMany ? LargestOfMany : largest, (width + Gap) / across - Gap));
        }

        var columns = faces.Count <= 2 * perLine ? perLine
            : faces.Count <= 3 * (perLine + 1) ? perLine + 1
            : perLine + 2;
        columns = Math.Max(1, Math.Min(columns, faces.Count));
        return (columns, Math.Min(largest, (width - Gap * (columns - 1)) / columns));
    }

    protected override float HeightFor(float width)
    {
        var (columns, side) = Plan(width);
        return (faces.Count + columns - 1) / columns * (side + Gap) - Gap;
    }

    protected override void ArrangeChildren()
    {
        var (columns, side) = Plan(Size.X);
        // Where they are the main thing, they stand in the middle, and many use the width.
        var apart = isLively && IsMany ? Math.Min(Size.X / columns, 1.35f * side) : side + Gap;
        var left = isLively ? -((columns - 1) * apart + side) / 2 : -Size.X / 2;

        var i = 0;
        foreach (var face in faces.Values)
        {
            var x = left + i % columns * apart + side / 2;
            var y = Size.Y / 2 - i / columns * (side + Gap) - side / 2;
            PlaceChild(face, new Vector2(x, y), new Vector2(side));
            i++;
        }
    }

    /// <summary>Who is still at it can't sit still.</summary>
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
            face.Shift = new Vector2(0, Rise * MathF.Sin((time / Period - i * .16f) * MathF.Tau));
            i++;
        }
        return true;
    }
}

/// <summary>One of them.</summary>
sealed class PhoneFace : Widget
{
    readonly Avatar face = new();
    readonly PlayerPicture picture = new();
    readonly Badge? mark;

    /// <param name="isMarked">Who is done has a sign.</param>
    public PhoneFace(bool isMarked)
    {
        face.Add(picture);
        Add(face);
        if (isMarked)
            Add(mark = new Badge(54) { Anchor = Anchor.BottomRight, X = 10, Y = -10, Icon = "check", Fill = Theme.Jade });
    }

    public bool IsBusy { get; private set; }

    protected override void ArrangeChildren()
    {
        base.ArrangeChildren();
        face.Radius = Size.X * .16f;
        PlaceChild(face, Vector2.Zero, Size);
    }

    public void Show(Room.Wolf.Player player, bool isDone, bool isAway)
    {
        picture.Show(player);
        face.Grey = isAway;
        face.Lamp = isDone ? LampState.On : LampState.Off;
        IsBusy = !isDone && !isAway;
        mark?.Active = isDone;
    }
}
