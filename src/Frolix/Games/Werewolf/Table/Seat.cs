using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>
/// A player round the table during a game. Every mark has a place of its own, so that all can come together: number top left,
/// votes top right, dead or done bottom right, a role bottom left, and the name below. Its size is that of the picture with the
/// marks; the picture's middle lies 18 above the widget's. Disabled, it can't be chosen.
/// </summary>
public partial class Seat : Pressable
{
    const float FrameWidth = 7, TopMargin = 24, BottomMargin = 60, BadgeSize = 54;
    readonly float pictureSize;
    readonly Label numberLabel, votesLabel;
    readonly Badge numberBadge, stateBadge, voteBadge;
    readonly SeatMarker guessMarker;
    readonly SeatPlate plate;
    string playerName = "", captionKey = "", offerKey = "", roleKey = "", guess = "";
    Widget? roleSign;
    PlayerFace? votedFor;
    bool isMe, isDead, keepsColour, isAway, isDone, isFree, isSpeaking, isChosen, hasVoted, showsOffer;
    int seatNumber, voteCount;

    public Seat(int seatNumber = 0, float pictureSize = 148)
    {
        this.pictureSize = pictureSize;
        Width = pictureSize + 92;
        Height = pictureSize + TopMargin + BottomMargin;
        Bleed = new Edges(40, 70, 40, 10);

        Add(Avatar = new Avatar { Radius = Theme.PanelRadius - 4 });
        Add(plate = new SeatPlate { MaxWidth = Width });
        Add(stateBadge = PrepareBadge(new Badge(BadgeSize)));
        Add(guessMarker = new SeatMarker());
        Add(numberBadge = new Badge(56)
        {
            Fill = Theme.Paper,
            Children = [numberLabel = new Label { FontSize = 34, Heavy = true, Colour = Theme.Ink }],
        });
        Add(voteBadge = PrepareBadge(new Badge(50)
        {
            Fill = Theme.Red,
            Children =
            [
                new Icon("vote", 30) { Anchor = Anchor.Left, X = 10 },
                votesLabel = new Label { FontSize = Theme.Body, Heavy = true, Anchor = Anchor.Right, X = -14 },
            ],
        }));
        Number = seatNumber;

        static Badge PrepareBadge(Badge badge)
        {
            badge.Active = false;
            badge.Tweens["arrive"] = [Tween.Pop(badge)];
            return badge;
        }
    }

    public Avatar Avatar { get; }

    /// <summary>As people read it, from 1.</summary>
    public int Number
    {
        get => seatNumber;
        set
        {
            seatNumber = value;
            numberLabel.Text = value.ToString(CultureInfo.InvariantCulture);
            Refresh();
        }
    }

    public string PlayerName
    {
        get => playerName;
        set => SetAndRefresh(ref playerName, value);
    }

    public bool IsMe
    {
        get => isMe;
        set => SetAndRefresh(ref isMe, value);
    }

    public bool IsDead
    {
        get => isDead;
        set => SetAndRefresh(ref isDead, value);
    }

    /// <summary>Dead as well: when the game is over, everybody is on stage again.</summary>
    public bool KeepsColour
    {
        get => keepsColour;
        set => SetAndRefresh(ref keepsColour, value);
    }

    /// <summary>Has left, or the line is dead.</summary>
    public bool IsAway
    {
        get => isAway;
        set => SetAndRefresh(ref isAway, value);
    }

    /// <summary>Has done what everybody is asked to do now.</summary>
    public bool IsDone
    {
        get => isDone;
        set => SetAndRefresh(ref isDone, value);
    }

    /// <summary>Nobody sits here.</summary>
    public bool IsFree
    {
        get => isFree;
        set => SetAndRefresh(ref isFree, value);
    }

    /// <summary>Whose turn it is to speak.</summary>
    public bool IsSpeaking
    {
        get => isSpeaking;
        set => SetAndRefresh(ref isSpeaking, value);
    }

    /// <summary>Picked by the player at this machine: a victim, a suspect.</summary>
    public bool IsChosen
    {
        get => isChosen;
        set => SetAndRefresh(ref isChosen, value);
    }

    /// <summary>How many voted for this player; 0 hides it.</summary>
    public int Votes
    {
        get => voteCount;
        set => SetAndRefresh(ref voteCount, value);
    }

    /// <summary>Key of what a tap does, shown instead of the name while a choice is asked; empty for none.</summary>
    public string CaptionKey
    {
        get => captionKey;
        set => SetAndRefresh(ref captionKey, value);
    }

    /// <summary>
    /// Key of what a tap does, where many seats offer the same. The names stay, on paper as a sign that one may choose, and give
    /// way to this while one points at the seat; empty for none.
    /// </summary>
    public string OfferKey
    {
        get => offerKey;
        set => SetAndRefresh(ref offerKey, value);
    }

    /// <summary>
    /// What the player at this machine takes this one for: a picture below assets/marker, such as "witch"; empty for none.
    /// </summary>
    public string Guess
    {
        get => guess;
        set => SetAndRefresh(ref guess, value);
    }

    /// <summary>While set, the guess is a button of its own, even before there is one.</summary>
    public Action? GuessTapped
    {
        get => guessMarker.Tapped;
        set
        {
            guessMarker.Tapped = value;
            guessMarker.Touchable = value != null;
            Refresh();
        }
    }

    /// <summary>Shows whom this player voted for in place of the name.</summary>
    /// <param name="votedPlayer">With its seat's number; null for an abstention.</param>
    public void ShowVote(PlayerFace? votedPlayer)
    {
        hasVoted = true;
        votedFor = votedPlayer;
        Refresh();
    }

    public void HideVote()
    {
        hasVoted = false;
        Refresh();
    }

    /// <summary>Reveals a werewolf role by the name of its picture, such as "wolf-king".</summary>
    public void ShowRole(string role) => ShowRole(RoleCard.KeyOf(role), new Sprite("marker/" + role));

    /// <summary>Reveals a role.</summary>
    /// <param name="key">Of its name, which stands below the player's; empty for none.</param>
    /// <param name="sign">Shown 84 wide on the picture's corner.</param>
    public void ShowRole(string key, Widget sign)
    {
        roleSign?.Destroy();
        roleKey = key;
        Add(roleSign = sign);
        Refresh();
    }

    public void HideRole()
    {
        roleSign?.Destroy();
        roleSign = null;
        Refresh();
    }

    void SetAndRefresh<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Refresh();
    }

    /// <summary>Brings all marks in line with what is known.</summary>
    void Refresh()
    {
        var isTaken = !isFree;
        Avatar.Active = isTaken;
        Avatar.IsGrey = isDead && !keepsColour || isAway;
        Avatar.Alpha = Enabled ? 1 : .45f;

        numberBadge.Fill = isSpeaking && isTaken ? Theme.Yolk : Theme.Paper;
        stateBadge.Icon = isDead ? "dead"
            : isDone ? "check"
            : "offline";
        ShowBadge(stateBadge, isTaken && (isDead || isDone || isAway));
        votesLabel.Text = voteCount.ToString(CultureInfo.InvariantCulture);
        ShowBadge(voteBadge, isTaken && voteCount > 0);
        guessMarker.Marker = !isTaken || roleSign != null ? ""
            : guess.Length == 0 && GuessTapped != null ? "none"
            : guess;
        if (roleSign != null)
            roleSign.Active = isTaken;

        if (captionKey.Length > 0)
            plate.Label.Key = captionKey;
        else if (showsOffer && offerKey.Length > 0)
            plate.Label.Key = offerKey;
        else if (isFree)
            plate.Label.Key = "Wolf_Playing_seat_empty";
        else
            plate.Label.Text = playerName;

        var offersChoice = captionKey.Length > 0 || offerKey.Length > 0;
        plate.RoleKey = isTaken && roleSign != null && !hasVoted && !offersChoice ? roleKey : "";
        plate.ShowVote(isTaken && hasVoted && !offersChoice, votedFor);

        Relayout();
        Redraw();

        void ShowBadge(Badge mark, bool on)
        {
            var arrives = on && !mark.Active;
            mark.Active = on;
            if (arrives && Scene != null && Size.X > 0)
                mark.Tweens.Play("arrive");
        }
    }
}
