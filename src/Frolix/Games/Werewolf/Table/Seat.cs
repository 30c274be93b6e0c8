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
    const float Frame = 7, Above = 24, Below = 60, Corner = 54;
    readonly float picture;
    readonly Label number, votes;
    readonly Badge numberMark, state, voteMark;
    readonly SeatMarker guess;
    readonly SeatPlate plate;
    string playerName = "", captionKey = "", offerKey = "", roleKey = "", guessed = "";
    Widget? role;
    PlayerFace? votedFor;
    bool isMe, isDead, keepsColour, isAway, isDone, isFree, isSpeaking, isChosen, hasVoted, offers;
    int seat, voteCount;

    public Seat(int seat = 0, float picture = 148)
    {
        this.picture = picture;
        Width = picture + 92;
        Height = picture + Above + Below;
        Bleed = new Edges(40, 70, 40, 10);

        Add(Avatar = new Avatar { Radius = Theme.PanelRadius - 4 });
        Add(plate = new SeatPlate { Most = Width });
        Add(state = Mark(new Badge(Corner)));
        Add(guess = new SeatMarker());
        Add(numberMark = new Badge(56)
        {
            Fill = Theme.Paper,
            Children = [number = new Label { FontSize = 34, Heavy = true, Colour = Theme.Ink }],
        });
        Add(voteMark = Mark(new Badge(50)
        {
            Fill = Theme.Red,
            Children =
            [
                new Icon("vote", 30) { Anchor = Anchor.Left, X = 10 },
                votes = new Label { FontSize = Theme.Body, Heavy = true, Anchor = Anchor.Right, X = -14 },
            ],
        }));
        Number = seat;

        static Badge Mark(Badge badge)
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
        get => seat;
        set
        {
            seat = value;
            number.Text = value.ToString(CultureInfo.InvariantCulture);
            Refresh();
        }
    }

    public string PlayerName
    {
        get => playerName;
        set => Put(ref playerName, value);
    }

    public bool IsMe
    {
        get => isMe;
        set => Put(ref isMe, value);
    }

    public bool IsDead
    {
        get => isDead;
        set => Put(ref isDead, value);
    }

    /// <summary>Dead as well: when the game is over, everybody is on stage again.</summary>
    public bool KeepsColour
    {
        get => keepsColour;
        set => Put(ref keepsColour, value);
    }

    /// <summary>Has left, or the line is dead.</summary>
    public bool IsAway
    {
        get => isAway;
        set => Put(ref isAway, value);
    }

    /// <summary>Has done what everybody is asked to do now.</summary>
    public bool IsDone
    {
        get => isDone;
        set => Put(ref isDone, value);
    }

    /// <summary>Nobody sits here.</summary>
    public bool IsFree
    {
        get => isFree;
        set => Put(ref isFree, value);
    }

    /// <summary>Whose turn it is to speak.</summary>
    public bool IsSpeaking
    {
        get => isSpeaking;
        set => Put(ref isSpeaking, value);
    }

    /// <summary>Picked by the player at this machine: a victim, a suspect.</summary>
    public bool IsChosen
    {
        get => isChosen;
        set => Put(ref isChosen, value);
    }

    /// <summary>How many voted for this player; 0 hides it.</summary>
    public int Votes
    {
        get => voteCount;
        set => Put(ref voteCount, value);
    }

    /// <summary>Key of what a tap does, shown instead of the name while a choice is asked; empty for none.</summary>
    public string CaptionKey
    {
        get => captionKey;
        set => Put(ref captionKey, value);
    }

    /// <summary>
    /// Key of what a tap does, where many seats offer the same. The names stay, on paper as a sign that one may choose, and give
    /// way to this while one points at the seat; empty for none.
    /// </summary>
    public string OfferKey
    {
        get => offerKey;
        set => Put(ref offerKey, value);
    }

    /// <summary>
    /// What the player at this machine takes this one for: a picture below assets/marker, such as "witch"; empty for none.
    /// </summary>
    public string Guess
    {
        get => guessed;
        set => Put(ref guessed, value);
    }

    /// <summary>While set, the guess is a button of its own, even before there is one.</summary>
    public Action? GuessTapped
    {
        get => guess.Tapped;
        set
        {
            guess.Tapped = value;
            guess.Touchable = value != null;
            Refresh();
        }
    }

    /// <summary>Shows whom this player voted for in place of the name.</summary>
    /// <param name="whom">With its seat's number; null for an abstention.</param>
    public void ShowVote(PlayerFace? whom)
    {
        hasVoted = true;
        votedFor = whom;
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
        role?.Destroy();
        roleKey = key;
        Add(role = sign);
        Refresh();
    }

    public void HideRole()
    {
        role?.Destroy();
        role = null;
        Refresh();
    }

    void Put<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Refresh();
    }

    /// <summary>Brings all marks in line with what is known.</summary>
    void Refresh()
    {
        var taken = !isFree;
        Avatar.Active = taken;
        Avatar.Grey = isDead && !keepsColour || isAway;
        Avatar.Alpha = Enabled ? 1 : .45f;

        numberMark.Fill = isSpeaking && taken ? Theme.Yolk : Theme.Paper;
        state.Icon = isDead ? "dead"
            : isDone ? "check"
            : "offline";
        Arrive(state, taken && (isDead || isDone || isAway));
        votes.Text = voteCount.ToString(CultureInfo.InvariantCulture);
        Arrive(voteMark, taken && voteCount > 0);
        guess.Marker = !taken || role != null ? ""
            : guessed.Length == 0 && GuessTapped != null ? "none"
            : guessed;
        if (role != null)
            role.Active = taken;

        if (captionKey.Length > 0)
            plate.Label.Key = captionKey;
        else if (offers && offerKey.Length > 0)
            plate.Label.Key = offerKey;
        else if (isFree)
            plate.Label.Key = "Wolf_Playing_seat_empty";
        else
            plate.Label.Text = playerName;

        var asks = captionKey.Length > 0 || offerKey.Length > 0;
        plate.RoleKey = taken && role != null && !hasVoted && !asks ? roleKey : "";
        plate.ShowVote(taken && hasVoted && !asks, votedFor);

        Relayout();
        Redraw();

        void Arrive(Badge mark, bool on)
        {
            var arrives = on && !mark.Active;
            mark.Active = on;
            if (arrives && Scene != null && Size.X > 0)
                mark.Tweens.Play("arrive");
        }
    }
}
