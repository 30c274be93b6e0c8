using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>A player's page for one kind of turn: the work on the desk, and the tools for it on the counter.</summary>
abstract class PhonePage
{
    /// <summary>Seconds until work is sent again if the server hasn't confirmed it.</summary>
    const double ResendInterval = .5;

    double submittedAt;

    /// <summary>The work that was sent last, and the id of its room.</summary>
    (string Room, Wolf.PlayerAction Work) lastSent = ("", new());

    protected static WolfRoom room => user.room;

    protected static PhoneRules rules => new(room);

    public abstract Widget Work { get; }

    public abstract Widget Tools { get; }

    /// <summary>The text key of the button that hands in the work.</summary>
    public abstract string SubmitTextKey { get; }

    /// <summary>The text key of the player's task. The <see cref="Topic"/> is shown below it.</summary>
    public abstract string TaskTextKey { get; }

    public virtual string Topic => "";

    protected abstract Wolf.PlayerActionID Action { get; }

    /// <summary>How long the turn lasts; -1 for no limit.</summary>
    public virtual int LimitMilliseconds => -1;

    /// <summary>
    /// Seconds until the work is sent automatically.
    /// The turn ends a little later, so that the work of all players arrives in time.
    /// </summary>
    public double SecondsLeft =>
        Math.Min(LimitMilliseconds * .001, room.TimeLeftFor(LimitMilliseconds) * .001 - WolfRoom.k_submit_time);

    public bool IsTimeUp => LimitMilliseconds != -1 && SecondsLeft <= 0;

    protected virtual string Text => "";

    /// <param name="isReturning">Whether the player may have begun this work before.</param>
    public virtual void Open(bool isReturning) { }

    /// <summary>Called when the turn is over, while the work is still shown.</summary>
    public virtual void OnTurnEnded() { }

    public virtual void Close() { }

    /// <param name="canWork">Whether the player can continue the work.</param>
    public virtual void Step(bool canWork)
    {
        if (IsTimeUp && !rules.HasFinished(room.self_uid) && Clocks.RealTime - submittedAt > ResendInterval)
            Send(confirmed: true);
    }

    /// <summary>Hands in the work. If it is already handed in, takes it back so that the player can change it.</summary>
    public void Submit() => Send(!rules.HasFinished(room.self_uid));

    protected virtual void Send(bool confirmed)
    {
        submittedAt = Clocks.RealTime;
        lastSent = (room.ID, new() { id = Action, target = Text, confirmed = confirmed });
        room.SetSelfPlayerAction(lastSent.Work);
    }

    /// <summary>
    /// Sends the last work again if the room still waits for it.
    /// Work can get lost with the connection, or when the server crashes.
    /// </summary>
    public void RepeatLostWork()
    {
        if (lastSent.Room == room.ID
            && lastSent.Work.call == room.roomStatus.call
            && room.selfPlayerAction.id == Wolf.PlayerActionID.none)
        {
            room.UploadPlayerAction(lastSent.Work);
        }
    }
}
