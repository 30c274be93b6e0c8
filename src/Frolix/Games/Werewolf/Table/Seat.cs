using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The seat of a player at a round table. Each mark has a separate place, so that all marks can be shown together.
/// The number is at the top left, votes at the top right, dead or done at the bottom right,
/// a role at the bottom left, and the name below. The size includes the marks.
/// The picture's centre is 18 above the widget's centre. If the seat is disabled, its player can't be chosen.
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

    /// <summary>The seat number, from 1.</summary>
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

    /// <summary>Whether the picture keeps its colours even if the player is dead, for the end of the game.</summary>
    public bool KeepsColour
    {
        get => keepsColour;
        set => SetAndRefresh(ref keepsColour, value);
    }

    /// <summary>Whether the player has left or has lost the connection.</summary>
    public bool IsAway
    {
        get => isAway;
        set => SetAndRefresh(ref isAway, value);
    }

    /// <summary>Whether the player has done what all players have to do now.</summary>
    public bool IsDone
    {
        get => isDone;
        set => SetAndRefresh(ref isDone, value);
    }

    public bool IsFree
    {
        get => isFree;
        set => SetAndRefresh(ref isFree, value);
    }

    public bool IsSpeaking
    {
        get => isSpeaking;
        set => SetAndRefresh(ref isSpeaking, value);
    }

    /// <summary>Whether the player on this device has chosen this player, for example as a victim.</summary>
    public bool IsChosen
    {
        get => isChosen;
        set => SetAndRefresh(ref isChosen, value);
    }

    /// <summary>The number of votes for this player. 0 hides it.</summary>
    public int Votes
    {
        get => voteCount;
        set => SetAndRefresh(ref voteCount, value);
    }

    /// <summary>Key of a text that says what a tap does. It replaces the player's name. Empty for none.</summary>
    public string CaptionKey
    {
        get => captionKey;
        set => SetAndRefresh(ref captionKey, value);
    }

    /// <summary>
    /// Key of a text that says what a tap does, if many seats offer the same action. The text replaces the name only
    /// while the pointer is on the seat. The other seats show their names on a lighter plate. Empty for none.
    /// </summary>
    public string OfferKey
    {
        get => offerKey;
        set => SetAndRefresh(ref offerKey, value);
    }

    /// <summary>
    /// The role that the player on this device has guessed for this player.
    /// It is the name of a picture in assets/marker, such as "witch". Empty for none.
    /// </summary>
    public string Guess
    {
        get => guess;
        set => SetAndRefresh(ref guess, value);
    }

    /// <summary>
    /// Called when the guess is tapped. If it is set, the guess is a button, even if no role was guessed yet.
    /// </summary>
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

    /// <summary>Shows this player's vote instead of the name.</summary>
    /// <param name="voteTarget">The player who got the vote, with the seat number. Null for an abstention.</param>
    public void ShowVote(PlayerFace? voteTarget)
    {
        hasVoted = true;
        votedFor = voteTarget;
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
    /// <param name="key">Key of the role's name, which is shown below the player's name. Empty for none.</param>
    /// <param name="sign">Shown on the corner of the picture, 84 wide.</param>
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

    /// <summary>Updates all marks.</summary>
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
