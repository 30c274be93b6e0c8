using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Play.Tests;

/// <summary>
/// Base of tests that play werewolf automatically. Each player knows only the texts and buttons on their own screen.
/// </summary>
public abstract class WerewolfFriends(int playerCount, string? region = null, TableSound? sound = null)
    : OnlinePlay(playerCount, "Wolf_Main/full", region, sound)
{
    /// <summary>Whether the host has confirmed that all players can hear the narrator.</summary>
    private protected bool hasHeardNarrator;

    private protected Random Random { get; set; } = new(1);

    protected int Count => players.Count;

    protected IEnumerable<int> ActivePlayers => Enumerable.Range(0, Count).Where(players.IsOn);

    protected bool IsNight(int player) =>
        Ask(player, room => $"{room.roomStatus.state}".StartsWith("night", StringComparison.Ordinal));

    /// <summary>Brings all players into the lobby. Returns the code of the room.</summary>
    protected string Gather()
    {
        var code = HostRoom(0);
        for (var player = 1; player < Count; player++)
            Join(player, code);
        return code;
    }

    /// <summary>Starts a game from the lobby, with the suggested roles.</summary>
    /// <param name="roles">Names of role cards to add to the suggested ones. A role with a minus is removed.</param>
    protected void Begin(int host, params string[] roles)
    {
        hasHeardNarrator = false;
        foreach (var player in ActivePlayers.Where(player => Sees(player, Ready)))
            Tap(player, Ready);
        Tap(host, Next);

        players.WaitUntil(() => Sees(host, "Who lives in the village?"));
        players.Run(.6);
        foreach (var role in roles)
            players[host].Tap(players[host].Scene.Root.ActiveTree().OfType<Widget>().First(card => card.Name == role.TrimStart('-')));
        for (var page = 0; page < 2; page++)
            Tap(host, Next);
        Tap(host, "RoomSetting_btn_start");
    }

    /// <summary>
    /// Starts a game with player 0 as the host. Gives the players these roles in their order, and the seats from 1 on.
    /// Then changes the state of the game.
    /// </summary>
    /// <returns>The code of the room.</returns>
    private protected string StartGame(Wolf.JobID[] roles, Action<WolfRoom> arrange)
    {
        var code = Gather();
        Begin(0);
        PlayUntil(() => Ask(0, room => room.roomStatus.state == Wolf.StateID.night_start));

        string[] uids = [.. ActivePlayers.Select(Uid)];
        players.Do(0, () =>
        {
            for (var i = 0; i < roles.Length; i++)
            {
                var info = user.room.PlayerInfo(uids[i]);
                info.job = roles[i];
                info.pid = i + 1;
                user.room.UploadPlayerInfo(info);
            }
            arrange(user.room);
        });
        return code;
    }

    /// <summary>All players take their turns until a condition is true.</summary>
    /// <param name="maxSeconds">Fails after this time.</param>
    protected void PlayUntil(Func<bool> condition, double maxSeconds = 1200)
    {
        for (var elapsed = 0.0; !condition(); elapsed += .5)
        {
            if (elapsed > maxSeconds)
                Assert.Fail(string.Join("\n", ActivePlayers.Select(i => $"{i}: {string.Join(" | ", players[i].Texts())}")));
            foreach (var player in ActivePlayers)
                Act(player);
            players.Run(.5, frameTime: .1);
        }
    }

    /// <summary>Taps one suitable button or seat on the player's screen, if there is any.</summary>
    protected void Act(int player)
    {
        var texts = players[player].Texts();
        if (texts.Contains("Eyes closed. No peeking"))
            return;
        // The button after "Cancel" or "Not now" confirms the dialog.
        // A player who has restarted the app is asked this way whether to return.
        if (texts.ToList().FindIndex(text => text is "Cancel" or "Not now") is >= 0 and var cancel)
        {
            TryTap(player, texts[cancel + 1]);
            return;
        }
        if (texts.Contains("Everyone can hear it") && !hasHeardNarrator)
        {
            hasHeardNarrator = TryTap(player, "Wolf_Playing_volume_toggle");
            return;
        }

        foreach (var button in (string[])["Got it", "Close", "Deal cards", "Start the night", "I'm done", "OK", "Confirm"])
            if (texts.Contains(button) && TryTap(player, button))
                return;

        if (texts.Contains("Heal"))
            TryTap(player, ((string[])["wolf_txt_witch_btn_potion", "wolf_txt_witch_btn_poison", "wolf_txt_btn_skip"])[Random.Next(3)]);
        else if (OfferedWidgets(player, "card ") is { Length: > 0 } cards)
            TryTap(player, cards[Random.Next(cards.Length)]);
        else if (OfferedWidgets(player, "Seat ") is { Length: > 0 } seats && !texts.Contains("Change seat"))
            // Most players choose the same seat, because a tie could repeat forever.
            TryTap(player, seats[Random.Next(3) > 0 ? 0 : Random.Next(seats.Length)]);
        else if (texts.Contains("Skip"))
            // Some roles may have no possible target, for example the elder.
            TryTap(player, "Skip");
    }

    /// <summary>The names of the touchable widgets that begin with this text.</summary>
    private protected string[] OfferedWidgets(int player, string prefix) =>
    [
        .. players[player].Scene.Root.ActiveTree().OfType<Widget>()
            .Where(o => o.Visible && o.Touchable && o.Tapped != null && o.Name.StartsWith(prefix, StringComparison.Ordinal))
            .Select(o => o.Name),
    ];

    protected bool TryTap(int player, string text)
    {
        if (players[player].Find(text) is not { } widget)
            return false;
        try
        {
            players[player].Tap(widget);
            return true;
        }
        catch (InvalidOperationException)
        {
            // Another widget is still moving over it.
            return false;
        }
    }
}
