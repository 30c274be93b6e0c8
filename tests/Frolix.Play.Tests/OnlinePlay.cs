using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Play.Tests;

/// <summary>Base of tests with several apps that start on the first screen of an online game.</summary>
/// <param name="region">The region of the narrator. By default, this computer's own region.</param>
/// <param name="sound">Receives the sound of all players. Null for no sound.</param>
/// <param name="hasSeparateComputers">Whether each player has a separate computer in the same house.</param>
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

    /// <summary>Opens a room and returns its code.</summary>
    protected string HostRoom(int player)
    {
        Tap(player, "Main_btn_host");
        Tap(player, "Lobby_btn_copy");
        return players[player].Platform.Clipboard.Text;
    }

    protected void Join(int player, string code)
    {
        Tap(player, "Main_btn_join");
        players[player].Type(code);
        players[player].Press(Key.Enter);
        players.WaitUntil(() => Sees(player, Ready));
    }

    /// <summary>Leaves the lobby with the back key. The key does nothing just after the lobby has appeared.</summary>
    protected void LeaveLobby(int player)
    {
        players.Run(2, frameTime: .05);
        players[player].Press(Key.Escape);
        players.WaitUntil(() => Sees(player, "What shall we play?"));
    }

    protected void Tap(int player, string text) => players.Tap(player, text);

    /// <summary>Interrupts the player's connection to a room.</summary>
    protected void Disconnect(int player, string code)
    {
        players.Network.Break(code, Uid(player));
        players.Run(.1);
    }

    /// <summary>Works even if the player's computer has stopped.</summary>
    protected string Uid(int player) => players.Ask(player, () => Preferences.GetString("uid"));

    /// <summary>Reads a value from the player's room that the screen may not show.</summary>
    protected T Ask<T>(int player, Func<WolfRoom, T> question) => players.Ask(player, () => question(user.room));

    protected bool Sees(int player, string text) => players[player].Shows(text);

    protected bool SeesPart(int player, string text) => players[player].Texts().Any(shown => shown.Contains(text));

    /// <summary>Whether the two players are connected in the voice room.</summary>
    protected bool Hears(int player, int other) => players.Ask(player, () => user.remote.remoteManager.IsConnected(Uid(other)));

    public void Dispose()
    {
        players.Dispose();
        GC.SuppressFinalize(this);
    }
}
