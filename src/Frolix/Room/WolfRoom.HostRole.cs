namespace Frolix.Room;

/// <summary>Continues the running game when this device becomes the host.</summary>
partial class WolfRoom
{
    protected override void OnTookOver()
    {
        // No device has handled the actions that players sent while there was no host.
        foreach (var action in d_playerActions.Values.Where(action => action.id != Wolf.PlayerActionID.none).ToArray())
            RunAndLogErrors(() => PlayerActionUpdated(action));
    }

    /// <summary>Continues the room's clock from where it stopped.</summary>
    protected override void EndSuspension()
    {
        Log("cancel suspend");
        roomStatus.suspend_time += (int)(ServerNow - roomStatus.suspend_start);
        base.EndSuspension();
    }
}
