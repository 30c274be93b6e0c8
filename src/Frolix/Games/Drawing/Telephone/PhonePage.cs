using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>What a player does in a turn: the work that lies on the desk, and the tools for it on the counter.</summary>
abstract class PhonePage
{
    /// <summary>Seconds until work that nobody has confirmed is sent again.</summary>
    const double ResendInterval = .5;

    double submittedAt;

    /// <summary>What was sent last, and to which room.</summary>
    (string Room, Wolf.PlayerAction Work) lastSent = ("", new());

    protected static WolfRoom room => user.room;

    protected static PhoneRules rules => new(room);

    public abstract Widget Work { get; }

    public abstract Widget Tools { get; }

    /// <summary>Key of what hands the work in.</summary>
    public abstract string SubmitTextKey { get; }

    /// <summary>Key of what the player is asked to do, and below it what that is about.</summary>
    public abstract string TaskTextKey { get; }

    public virtual string Topic => "";

    protected abstract Wolf.PlayerActionID Action { get; }

    /// <summary>Milliseconds that the turn lasts; -1 without a limit.</summary>
    public virtual int LimitMilliseconds => -1;

    /// <summary>Seconds until the work is taken away. The turn ends a little later, so that everything arrives.</summary>
    public double SecondsLeft => Math.Min(LimitMilliseconds * .001, room.TimeLeftFor(LimitMilliseconds) * .001 - WolfRoom.k_submit_time);

    public bool IsTimeUp => LimitMilliseconds != -1 && SecondsLeft <= 0;

    protected virtual string Text => "";

    /// <param name="isReturning">The player may have begun with it before.</param>
    public virtual void Open(bool isReturning) { }

    /// <summary>The turn is over, but the work is still seen.</summary>
    public virtual void OnTurnEnded() { }

    public virtual void Close() { }

    /// <param name="canWork">The player may go on with the work.</param>
    public virtual void Step(bool canWork)
    {
        if (IsTimeUp && !rules.HasFinished(room.self_uid) && Clocks.RealTime - submittedAt > ResendInterval)
            Send(confirmed: true);
    }

    /// <summary>Hands the work in, or takes it back to change it.</summary>
    public void Submit() => Send(!rules.HasFinished(room.self_uid));

    protected virtual void Send(bool confirmed)
    {
        submittedAt = Clocks.RealTime;
        lastSent = (room.ID, new() { id = Action, target = Text, confirmed = confirmed });
        room.SetSelfPlayerAction(lastSent.Work);
    }

    /// <summary>
    /// A line that breaks may take handed-in work with it, and a server that dies its last moments.
    /// While the room still waits for the work, it is sent again.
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
