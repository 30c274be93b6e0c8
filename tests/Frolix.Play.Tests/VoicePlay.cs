namespace Frolix.Play.Tests;

/// <summary>Friends who talk in a voice room while they play.</summary>
public abstract class VoicePlay : OnlinePlay
{
    private protected string VoiceCode(int player) => players.Ask(player, () => user.remote.ID);

    private protected void InviteToTalk(int player, string room) =>
        players.Do(player, () => user.links.ReceiveLink($"frolix://frolix?param=room%3D{room}%26game%3Dremote%26name%3DP0"));

    /// <summary>Brings all three players into a lobby and into its voice room. Returns the code of the game.</summary>
    private protected string Gather()
    {
        var code = HostRoom(0);
        Join(1, code);
        Join(2, code);
        Tap(1, "Lobby_voice_join");
        Assert.True(Sees(1, "P0 can open a voice room, so everyone can talk"));
        Tap(0, "Lobby_voice_open");
        players.WaitUntil(() => Sees(0, "Voice room"));
        Tap(1, "Lobby_voice_join");
        Tap(2, "Lobby_voice_join");
        players.WaitUntil(() => Enumerable.Range(0, 3).All(a => Enumerable.Range(0, 3).All(b => a == b || Hears(a, b))));
        Assert.Equal(VoiceCode(0), VoiceCode(2));
        return code;
    }
}
