using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// A place for a role card, for example on a table or in a list.
/// The card can turn over here, or fly here from another place, which is empty afterwards.
/// This way, a card moves from screen to screen in a single flight above everything.
/// While a card moves, buttons that would move a card must do nothing: see <see cref="IsAnyMoving"/>.
/// </summary>
public sealed class CardAnimation : Widget
{
    /// <summary>
    /// Seconds of a flight. A card that the player sees for the first time flies for <see cref="RevealTime"/>.
    /// </summary>
    public const float FlightTime = Motion.Show, RevealTime = 1.3f;

    CardFlight? flight;
    Action? ongoing_callback;

    public CardAnimation()
    {
        Add(Card = new RoleCard("peasant") { Visible = false, Touchable = false });
        Add(new WhenHidden(Reset));
    }

    public static bool IsAnyMoving => user.frame.animations.Count > 0;

    /// <summary>The card itself, for example to change its label.</summary>
    public RoleCard Card { get; }

    /// <summary>Called when the card is tapped. Null if it can't be tapped.</summary>
    public Action? Picked
    {
        get => Card.Tapped;
        set
        {
            Card.Tapped = value;
            Card.Touchable = value != null;
        }
    }

    /// <summary>The role on the card's face, even if the card is face down.</summary>
    public Wolf.JobID job { get; private set; } = Wolf.JobID.none;

    /// <summary>Whether the card is face up, or will be after its movement.</summary>
    public bool isShowing { get; private set; }

    public bool isOngoing => flight != null;

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren() => PlaceChild(Card, default, Size);

    /// <summary>Places a card here without a movement.</summary>
    /// <param name="job">None if the role isn't known yet. Then the card must be face down.</param>
    public void Init(Wolf.JobID job, bool showing)
    {
        Reset();
        // Setting the same role again would reset a changed label.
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

    /// <summary>The card flies here from another place without turning over.</summary>
    public void Translate(CardAnimation from, Wolf.JobID job, bool isShowing, Action? callback = null) =>
        Move(from, null, job, isShowing, isShowing, callback);

    /// <summary>The card flies here from another place and turns face up on the way.</summary>
    public void TranslateShow(CardAnimation from, Wolf.JobID job, Action? callback = null) =>
        Move(from, null, job, false, true, callback);

    /// <summary>The card flies here from another place and turns face down on the way.</summary>
    public void TranslateHide(CardAnimation from, Wolf.JobID job, Action? callback = null) =>
        Move(from, null, job, true, false, callback);

    /// <summary>Like <see cref="TranslateShow"/>, but slower and past a third place.</summary>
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

    /// <summary>Finishes the card's movement to this place at once.</summary>
    public void Reset()
    {
        if (flight == null)
            return;
        var ended = flight;
        var callback = ongoing_callback;
        flight = null;
        ongoing_callback = null;
        // When the app closes, the card is already destroyed.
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

    /// <summary>Runs an action when its widget is hidden.</summary>
    sealed class WhenHidden(Action onHidden) : Component
    {
        protected override void OnDisable() => onHidden();
    }
}
