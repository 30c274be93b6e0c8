using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Games.Werewolf;

/// <summary>Somebody who got votes, how many, and who gave them.</summary>
sealed class VoteItem : Widget
{
    /// <summary>What the wolves choose when nobody shall die.</summary>
    public const string Nobody = WolfRules.NoVictim;

    const float High = 104, HighWithRows = 156, Face = 84, Voter = 64, Apart = 8, Edge = 10;
    readonly Dictionary<int, SeatFace> voters = [];
    readonly Badge count;
    readonly Label lbl_count;
    readonly Widget face;
    bool isLeading;
    int counted;

    /// <param name="target">A player's uid, nothing for an abstention, or <see cref="Nobody"/>.</param>
    /// <param name="pids">The seats of those who chose this.</param>
    public VoteItem(string target, List<int> pids)
    {
        Height = High;
        FadesAsOne = true;
        Voters = pids;
        IsForPlayer = IsPlayer(target);
        Seat = IsForPlayer ? user.room.PID(target) : int.MaxValue;

        Add(face = IsForPlayer
            ? new SeatFace(user.room.Player(target).Face(Seat), Face)
            : new Badge(Face) { Icon = target == Nobody ? "moon" : "minus", Fill = Theme.Ink2 });
        Add(count = new Badge(56)
        {
            Fill = IsForPlayer ? Theme.Red : Theme.Ink2,
            Children = [lbl_count = new Label { FontSize = Theme.Lead, Heavy = true }],
        });
        foreach (var pid in pids.Order())
            Add(voters[pid] = new SeatFace(user.room.Player(user.room.UID(pid)).Face(pid), Voter));
        Counted = pids.Count;
    }

    public static bool IsPlayer(string target) => target.Length > 0 && target != Nobody;

    public IReadOnlyList<int> Voters { get; }

    public bool IsForPlayer { get; }

    /// <summary>Of whom the votes are for; those for nobody come last.</summary>
    public int Seat { get; }

    /// <summary>Nobody has more.</summary>
    public bool IsLeading
    {
        get => isLeading;
        set => Show(ref isLeading, value);
    }

    /// <summary>It is larger while it leads.</summary>
    public bool IsLarge { get; init; }

    int Counted
    {
        set
        {
            counted = value;
            lbl_count.Text = value.ToString(CultureInfo.InvariantCulture);
        }
    }

    /// <summary>Takes all votes away, to be counted.</summary>
    public void Hide()
    {
        Counted = 0;
        foreach (var voter in voters.Values)
            voter.Alpha = 0;
    }

    /// <summary>Where on the screen the voter's face belongs.</summary>
    public Vector2 PlaceOf(int pid) => voters[pid].WorldPosition;

    public void Count(int pid)
    {
        Counted = counted + 1;
        voters[pid].Alpha = 1;
        Tween.Pop(voters[pid], .2f, Motion.Move).Play();
        Tween.Pop(count, 1.35f, Motion.Move).Play();
    }

    /// <param name="brief">Without the voters.</param>
    /// <param name="rows">With two rows of voters, where there is less width than height.</param>
    public Vector2 Measure(bool brief, bool rows = false)
    {
        var high = rows ? HighWithRows : High;
        if (brief)
            return new(high + 44, high);
        var inRow = rows ? (voters.Count + 1) / 2 : voters.Count;
        return new(high + 44 + inRow * (Voter + Apart), high);
    }

    protected override Vector2 MeasureContent() => Measure(brief: false);

    protected override void ArrangeChildren()
    {
        var hasRows = Size.Y > High;
        var side = Size.Y - 2 * Edge;
        var left = Edge - Size.X / 2;
        PlaceChild(face, new Vector2(left + side / 2, 0), new Vector2(side));
        PlaceChild(count, new Vector2(left + side + 12, -4), new Vector2(56));
        left += side + 44 + Apart / 2 + Voter / 2;

        var inRow = (voters.Count + 1) / 2;
        var i = 0;
        foreach (var voter in voters.Values)
        {
            voter.Visible = Size.X > Measure(brief: true).X;
            var (column, row) = hasRows ? (i % inRow, i / inRow - .5f) : (i, 0);
            PlaceChild(voter, new Vector2(left + column * (Voter + Apart), -row * (Voter + Apart)), new Vector2(Voter));
            i++;
        }
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        var fill = isLeading && hue.IsNight ? hue.Bright
            : isLeading ? Theme.Yolk
            : hue.IsNight ? Theme.Veil
            : hue.Tint;
        p.Box(0, 0, Size.X, Size.Y, 28, fill);
    }
}

/// <summary>A player's face with the seat's number on its corner.</summary>
sealed class SeatFace : Widget
{
    const float Edge = 4;
    readonly Badge number;

    public SeatFace(PlayerFace player, float size)
    {
        Width = Height = size;
        Bleed = Edge;
        Add(Avatar = new Avatar(size) { Look = player.Look, Photo = player.Photo, Radius = size * .24f });
        Add(number = new Badge(Math.Max(36, size * (.42f - size * .0007f))));
        number.Add(new Label
        {
            Text = player.Seat.ToString(CultureInfo.InvariantCulture),
            FontSize = Math.Max(Theme.Least, number.Width * .64f), Heavy = true,
        });
    }

    public Avatar Avatar { get; }

    protected override void ArrangeChildren()
    {
        PlaceChild(Avatar, default, Size);
        PlaceChild(number, new Vector2(8 - Size.X / 2, Size.Y / 2 - 9), new Vector2(number.Width));
    }

    protected override void Draw(Painter p) =>
        p.Frame(-Edge / 2, -Edge / 2, Size.X + Edge, Size.Y + Edge, Avatar.Radius + Edge / 2, Theme.White, Edge);
}
