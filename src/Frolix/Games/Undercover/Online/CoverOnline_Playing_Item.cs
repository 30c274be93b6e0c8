using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Undercover;

/// <summary>A player in the grid of an online game, with their vote and the number of votes against them.</summary>
sealed class CoverOnline_Playing_Item : CoverTile
{
    readonly PlayerPicture picture = new();
    readonly Badge statusBadge = new(60) { Active = false };
    readonly Chip go_votes = new(ChipKind.Alarm, "", "vote", Theme.Body) { Active = false, Label = { Heavy = true } };
    readonly VotedTo go_voted_to = new() { Active = false };
    Wolf.Player player = new();
    bool reveal_normal, reveal_ads;
    int votes;

    public CoverOnline_Playing_Item(string uid)
    {
        this.uid = uid;
        Picture.Add(picture);
        Add(statusBadge);
        Add(go_voted_to);
        Add(go_votes);
    }

    public string uid { get; }

    /// <summary>The role isn't visible until <see cref="Reveal"/> or <see cref="Peek"/> shows it.</summary>
    public Wolf.JobID job { get; set; }

    /// <summary>Whether the player is out. The screen may not have shown this yet.</summary>
    public bool IsDead { get; set; }

    public int Votes => votes;

    /// <summary>Includes the player's photo once the tile has fetched it.</summary>
    public PlayerFace Face => player.Face();

    /// <summary>Shows the name and the picture.</summary>
    public void SetProfileAuto(Wolf.Player player)
    {
        this.player = player;
        PlayerName = player.name;
        picture.Show(player);
    }

    /// <summary>Shows the role to all players, because this player is out.</summary>
    public void Reveal(bool on, bool animate = false)
    {
        IsOut = on;
        reveal_normal = on;
        ShowRole(animate);
    }

    /// <summary>Shows the role to a player who is out.</summary>
    public void Peek(bool on)
    {
        reveal_ads = on;
        ShowRole(false);
    }

    void ShowRole(bool animate) => SetRole(reveal_normal || reveal_ads ? CoverOnline.RoleOf(job) : null, animate);

    /// <summary>Shows whether the player has voted or is absent.</summary>
    public void SetMark(bool hasVoted, bool isAbsent)
    {
        var arrives = hasVoted && !statusBadge.Active;
        statusBadge.Active = hasVoted || isAbsent;
        // The vote of an absent player counts.
        (statusBadge.Icon, statusBadge.Fill) = hasVoted ? ("check", Theme.Jade) : ("offline", Theme.RedDeep);
        if (arrives && IsActive)
            Tween.Pop(statusBadge).Play();
    }

    /// <summary>Disables the tile if the player can't be voted for.</summary>
    public void EnableBlk(bool b)
    {
        Enabled = !b;
        Alpha = b ? .45f : 1;
    }

    public void SetVotedTo(PlayerFace whom, bool play)
    {
        go_voted_to.Show(whom);
        go_voted_to.Active = true;
        if (play)
            Tween.Pop(go_voted_to).Play();
    }

    public void SetVotes(int i, bool play)
    {
        votes = i;
        go_votes.Active = i > 0;
        go_votes.Label.Key = i == 1 ? "CoverOnline_Playing_item_vote" : "CoverOnline_Playing_item_votes";
        go_votes.Label.Arguments = [i];
        if (!play)
            return;
        Tween.Pop(go_votes, .5f).Play();
        Tween.Scale(Picture, new Vector2(1.06f), Vector2.One, Motion.Scene).Play();
    }

    public void HideVotes()
    {
        SetVotes(0, false);
        go_voted_to.Active = false;
    }

    protected override void ArrangeChildren()
    {
        base.ArrangeChildren();
        var (middle, pictureSize) = PictureArea;
        var topRight = middle + pictureSize / 2;
        var bottomLeft = middle - pictureSize / 2;
        PlaceChild(statusBadge, new Vector2(bottomLeft.X + 26, topRight.Y - 26), new Vector2(60));

        var votesSize = go_votes.Measure();
        PlaceChild(go_votes, new Vector2(topRight.X + 10 - votesSize.X / 2, topRight.Y - 14), votesSize);

        var size = Math.Clamp(pictureSize.Y * .4f, 64, 140);
        // If the player is out, the stamp covers the lower edge.
        var corner = Role == null
            ? new Vector2(topRight.X + 8 - size * .74f, bottomLeft.Y + size * .4f)
            : new Vector2(bottomLeft.X - 8 + size * .74f, topRight.Y + 12 - size / 2);
        PlaceChild(go_voted_to, corner, new Vector2(size * 1.48f, size));
    }

    /// <summary>An arrow and the face of the player who got the vote.</summary>
    sealed class VotedTo : Widget
    {
        readonly Avatar face = new();

        public VotedTo() => Add(face);

        public void Show(PlayerFace whom) => face.ShowFace(whom);

        protected override void ArrangeChildren()
        {
            face.Radius = Size.Y * .24f;
            PlaceChild(face, new Vector2((Size.X - Size.Y) / 2, 0), new Vector2(Size.Y - 12));
        }

        protected override void Draw(Painter p)
        {
            p.Box(0, 0, Size.X, Size.Y, Size.Y * .28f, Theme.Paper);
            p.Icon("next", (Size.X - Size.Y) / 2 + 4, Size.Y / 2, Size.Y * .42f, Theme.Red);
        }
    }
}
