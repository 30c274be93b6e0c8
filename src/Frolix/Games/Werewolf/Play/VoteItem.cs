using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Games.Werewolf;

/// <summary>A choice in a vote: usually a player, with the number of votes and the faces of the voters.</summary>
sealed class VoteItem : Widget
{
    /// <summary>The choice of wolves who don't want to kill a player.</summary>
    public const string NoVictim = WolfRules.NoVictim;

    const float SingleRowHeight = 104, TwoRowHeight = 156, FaceSize = 84, VoterSize = 64, VoterGap = 8, EdgePadding = 10;
    readonly Dictionary<int, SeatFace> voterFaces = [];
    readonly Badge countBadge;
    readonly Label lbl_count;
    readonly Widget face;
    bool isLeading;
    int countedVotes;

    /// <param name="target">A player's user id, an empty text for an abstention, or <see cref="NoVictim"/>.</param>
    /// <param name="pids">The seats of the voters.</param>
    public VoteItem(string target, List<int> pids)
    {
        Height = SingleRowHeight;
        FadesAsOne = true;
        Voters = pids;
        CanLead = !IsAbstention(target);
        var isForPlayer = IsPlayer(target);
        Seat = isForPlayer ? user.room.PID(target) : int.MaxValue;

        Add(face = isForPlayer
            ? new SeatFace(user.room.Player(target).Face(Seat), FaceSize)
            : new Badge(FaceSize) { Icon = target == NoVictim ? "moon" : "minus", Fill = Theme.Ink2 });
        Add(countBadge = new Badge(56)
        {
            Fill = CanLead ? Theme.Red : Theme.Ink2,
            Children = [lbl_count = new Label { FontSize = Theme.Lead, Heavy = true }],
        });
        foreach (var pid in pids.Order())
            Add(voterFaces[pid] = new SeatFace(user.room.Player(user.room.UID(pid)).Face(pid), VoterSize));
        CountedVotes = pids.Count;
    }

    public static bool IsPlayer(string target) => !IsAbstention(target) && target != NoVictim;

    public static bool IsAbstention(string target) => target.Length == 0;

    public IReadOnlyList<int> Voters { get; }

    /// <summary>Whether this choice can win the vote. An abstention can't.</summary>
    public bool CanLead { get; }

    /// <summary>
    /// The seat of the player who got the votes.
    /// If the votes aren't for a player, a very high number, so that they are last.
    /// </summary>
    public int Seat { get; }

    /// <summary>Whether no other choice has more votes. Always false for an abstention.</summary>
    public bool IsLeading
    {
        get => isLeading;
        set => SetAndRedraw(ref isLeading, value);
    }

    /// <summary>Whether the item gets larger while it is leading.</summary>
    public bool IsLarge { get; init; }

    int CountedVotes
    {
        set
        {
            countedVotes = value;
            lbl_count.Text = value.ToString(CultureInfo.InvariantCulture);
        }
    }

    /// <summary>Hides the voters and sets the number to 0, before the votes are counted.</summary>
    public void ResetCount()
    {
        CountedVotes = 0;
        foreach (var voter in voterFaces.Values)
            voter.Alpha = 0;
    }

    /// <summary>The position of the voter's face on the screen.</summary>
    public Vector2 PositionOfVoter(int pid) => voterFaces[pid].WorldPosition;

    public void AddVote(int pid)
    {
        CountedVotes = countedVotes + 1;
        voterFaces[pid].Alpha = 1;
        Tween.Pop(voterFaces[pid], .2f, Motion.Move).Play();
        Tween.Pop(countBadge, 1.35f, Motion.Move).Play();
    }

    /// <param name="brief">Whether to leave out the voters.</param>
    /// <param name="hasTwoRows">Whether the voters are in two rows, which needs less width.</param>
    public Vector2 Measure(bool brief, bool hasTwoRows = false)
    {
        var height = hasTwoRows ? TwoRowHeight : SingleRowHeight;
        if (brief)
            return new(height + 44, height);
        var votersPerRow = hasTwoRows ? (voterFaces.Count + 1) / 2 : voterFaces.Count;
        return new(height + 44 + votersPerRow * (VoterSize + VoterGap), height);
    }

    protected override Vector2 MeasureContent() => Measure(brief: false);

    protected override void ArrangeChildren()
    {
        var hasTwoRows = Size.Y > SingleRowHeight;
        var faceSize = Size.Y - 2 * EdgePadding;
        var left = EdgePadding - Size.X / 2;
        PlaceChild(face, new Vector2(left + faceSize / 2, 0), new Vector2(faceSize));
        PlaceChild(countBadge, new Vector2(left + faceSize + 12, -4), new Vector2(56));
        left += faceSize + 44 + VoterGap / 2 + VoterSize / 2;

        var votersPerRow = (voterFaces.Count + 1) / 2;
        var i = 0;
        foreach (var voter in voterFaces.Values)
        {
            voter.Visible = Size.X > Measure(brief: true).X;
            var (column, row) = hasTwoRows ? (i % votersPerRow, i / votersPerRow - .5f) : (i, 0);
            PlaceChild(
                voter,
                new Vector2(left + column * (VoterSize + VoterGap), -row * (VoterSize + VoterGap)),
                new Vector2(VoterSize));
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
    const float FrameWidth = 4;
    readonly Badge numberBadge;

    public SeatFace(PlayerFace player, float size)
    {
        Width = Height = size;
        Bleed = FrameWidth;
        Add(Avatar = new Avatar(size) { Look = player.Look, Photo = player.Photo, Radius = size * .24f });
        Add(numberBadge = new Badge(Math.Max(36, size * (.42f - size * .0007f))));
        numberBadge.Add(new Label
        {
            Text = player.Seat.ToString(CultureInfo.InvariantCulture),
            FontSize = Math.Max(Theme.MinFontSize, numberBadge.Width * .64f), Heavy = true,
        });
    }

    public Avatar Avatar { get; }

    protected override void ArrangeChildren()
    {
        PlaceChild(Avatar, default, Size);
        PlaceChild(numberBadge, new Vector2(8 - Size.X / 2, Size.Y / 2 - 9), new Vector2(numberBadge.Width));
    }

    protected override void Draw(Painter p) =>
        p.Frame(
            -FrameWidth / 2, -FrameWidth / 2, Size.X + FrameWidth, Size.Y + FrameWidth,
            Avatar.Radius + FrameWidth / 2, Theme.White, FrameWidth);
}
