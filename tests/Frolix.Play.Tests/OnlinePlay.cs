using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Play.Tests;

/// <summary>Whole players at the door of an online game, and what they do to meet in a room.</summary>
/// <param name="region">Whose narrator speaks; the machine's own when null.</param>
/// <param name="sound">Hears them all; null for nobody.</param>
/// <param name="hasSeparateComputers">Each sits at a computer of their own, in one house.</param>
public abstract class OnlinePlay(
    int playerCount = 3,
    string sample = "MM_Main/start",
    string? region = null,
    TableSound? sound = null,
    bool hasSeparateComputers = false) : IDisposable
{
    private protected const string Next = "Next", Ready = "I'm ready";

    private protected readonly Players players =
        new(playerCount, _ => new StartOptions { Language = "english", Sample = sample, Region = region }, sound, hasSeparateComputers);

    /// <summary>Hosts a room; returns its code.</summary>
    protected string HostRoom(int player)
    {
        Tap(player, "New room");
        Tap(player, "Copy");
        return players[player].Platform.Clipboard.Text;
    }

    protected void Join(int player, string code)
    {
        Tap(player, "Join a room");
        players[player].Type(code);
        players[player].Press(Key.Enter);
        players.WaitUntil(() => Sees(player, Ready));
    }

    protected void Tap(int player, string text) => players.Tap(player, text);

    /// <summary>Breaks the player's line.</summary>
    protected void Disconnect(int player, string code)
    {
        players.Network.Break(code, Uid(player));
        players.Run(.1);
    }

    /// <summary>Also of one whose machine has stopped.</summary>
    protected string Uid(int player) => players.Ask(player, () => Preferences.GetString("uid"));

    /// <summary>What only the screens' maker may know.</summary>
    protected T Ask<T>(int player, Func<WolfRoom, T> question) => players.Ask(player, () => question(user.room));

    protected bool Sees(int player, string text) => players[player].Shows(text);

    /// <summary>In the voice room.</summary>
    protected bool Hears(int player, int other) => players.Ask(player, () => user.remote.remoteManager.IsConnected(Uid(other)));

    public void Dispose()
    {
        players.Dispose();
        GC.SuppressFinalize(this);
    }
}
