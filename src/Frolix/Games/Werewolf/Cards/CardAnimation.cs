using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// A place where a role card lies: in the hand, on a table, in a list. The card turns over here, or comes flying from
/// another such place, which is empty from then on. So a card that wanders from screen to screen makes one movement,
/// drawn over everything. While any card moves, buttons that would move one should do nothing: see <see cref="IsAnyMoving"/>.
/// </summary>
public sealed class CardAnimation : Widget
{
    /// <summary>Seconds of a flight, and of the first one, from the table to the eyes.</summary>
    public const float FlightTime = Motion.Show, RevealTime = 1.3f;

    CardFlight? flight;
    Action? ongoing_callback;

    public CardAnimation()
    {
        Add(Card = new RoleCard("peasant") { Visible = false, Touchable = false });
        Add(new WhenHidden(Reset));
    }

    public static bool IsAnyMoving => user.frame.animations.Count > 0;

    /// <summary>The card itself, to write on it.</summary>
    public RoleCard Card { get; }

    /// <summary>Runs when the card is tapped; null for a card that only lies there.</summary>
    public Action? Picked
    {
        get => Card.Tapped;
        set
        {
            Card.Tapped = value;
            Card.Touchable = value != null;
        }
    }

    /// <summary>The role that the card shows, or would when turned up.</summary>
    public Wolf.JobID job { get; private set; } = Wolf.JobID.none;

    /// <summary>The face is up, or will be when the card has come to rest.</summary>
    public bool isShowing { get; private set; }

    public bool isOngoing => flight != null;

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren() => PlaceChild(Card, default, Size);

    /// <summary>Lays a card here at once.</summary>
    /// <param name="job">None for one that nobody has looked at yet; it lies face down.</param>
    public void Init(Wolf.JobID job, bool showing)
    {
        Reset();
        // What was written on it stays while the role does.
        if (job != Wolf.JobID.none && Card.Role != RolePictures.NameOf(job))
            Card.Role = RolePictures.NameOf(job);
        this.job = job;
        isShowing = showing;
        Card.IsFaceDown = !showing;
        Card.Visible = true;
    }

    /// <summary>Turns the card face up.</summary>
    public void Show(Wolf.JobID job, Action? callback = null) => Move(null, null, job, false, true, callback);

    /// <summary>Turns the card face down.</summary>
    public void Hide(Wolf.JobID job, Action? callback = null) => Move(null, null, job, true, false, callback);

    /// <summary>The card comes from another place as it lies there.</summary>
    public void Translate(CardAnimation from, Wolf.JobID job, bool isShowing, Action? callback = null) =>
        Move(from, null, job, isShowing, isShowing, callback);

    /// <summary>The card comes from another place and turns face up on the way.</summary>
    public void TranslateShow(CardAnimation from, Wolf.JobID job, Action? callback = null) =>
        Move(from, null, job, false, true, callback);

    /// <summary>The card comes from another place and turns face down on the way.</summary>
    public void TranslateHide(CardAnimation from, Wolf.JobID job, Action? callback = null) =>
        Move(from, null, job, true, false, callback);

    /// <summary>As <see cref="TranslateShow"/>, by way of a third place and without haste.</summary>
    public void Translate2Show(CardAnimation from, Widget via, Wolf.JobID job, Action? callback = null) =>
        Move(from, via, job, false, true, callback);

    void Move(CardAnimation? from, Widget? via, Wolf.JobID job, bool startsFaceUp, bool endsFaceUp, Action? callback)
    {
        from?.Reset();
        Init(job, startsFaceUp);
        isShowing = endsFaceUp;
        ongoing_callback = callback;
        var start = CardPose.Of(from ?? this);
        if (from != null)
            from.Card.Visible = false;

        var seconds = via == null ? FlightTime : RevealTime;
        user.frame.AddAnimation($"card {GetHashCode()}", seconds);
        flight = new CardFlight(this, start, via, seconds);
        Scene!.Root.Add(flight);
        flight.Begin();
    }

    /// <summary>Brings a card on its way here to its end at once.</summary>
    public void Reset()
    {
        if (flight == null)
            return;
        var ended = flight;
        var callback = ongoing_callback;
        flight = null;
        ongoing_callback = null;
        // When the app ends, everything goes.
        if (Card.IsDestroyed)
            return;

        Insert(0, Card);
        Card.Shift = default;
        Card.Rotation = 0;
        Card.Zoom = 1;
        Card.IsFaceDown = !isShowing;
        ended.Destroy();
        callback?.Invoke();
    }

    /// <summary>Nobody would see the card land any more.</summary>
    sealed class WhenHidden(Action onHidden) : Component
    {
        protected override void OnDisable() => onHidden();
    }
}
