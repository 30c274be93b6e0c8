namespace Frolix.Room;

/// <summary>A new host goes on with the running game.</summary>
partial class WolfRoom
{
    protected override void OnTookOver()
    {
        // Nobody has heard what the players did while there was no host.
        foreach (var action in d_playerActions.Values.Where(action => action.id != Wolf.PlayerActionID.none).ToArray())
            RunAndLogErrors(() => PlayerActionUpdated(action));
    }

    /// <summary>Lets the room's clock go on from where it stopped.</summary>
    protected override void EndSuspension()
    {
        Log("cancel suspend");
        roomStatus.suspend_time += (int)(ServerNow - roomStatus.suspend_start);
        base.EndSuspension();
    }
}
