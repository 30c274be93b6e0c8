/*
 * Plays through voice rooms with three simulated players, from joining in a lobby to muting,
 * leaving, reconnecting and following a friend into another game. Gather brings all three into one
 * voice room, and the tests then tap buttons, inject loudness and let the players run before they
 * check the result. The helpers enter the platform of the player they ask, then read that player's
 * own components, so each answer is one player's view of the others.
 */
using Frolix.Engine;
using Frolix.Tests.Games;

namespace Frolix.Tests.Voice;

/// <summary>Friends who talk while they play, each with an app of their own.</summary>
public sealed class VoiceRoomTests : OnlinePlay
{
    /// <summary>A part of a player's app, by the name of its class.</summary>
    dynamic Part(int player, string name) => players[player].Scene.Root.Tree().SelectMany(o => o.Components).First(c => c.GetType().Name == name);

    /// <summary>
    /// Covers one direction only: whether this player's app is connected to the other. Call it both
    /// ways to check a pair.
    /// </summary>
    bool Hears(int player, int other)
    {
        using var _ = players[player].Platform.Enter();
        return Part(player, "RemoteManager").IsConnected(Uid(other));
    }

    bool SeesTalking(int player, int other)
    {
        using var _ = players[player].Platform.Enter();
        return Part(player, "RemoteManager").Talking(Uid(other));
    }

    void Speak(int player, float loudness)
    {
        using var _ = players[player].Platform.Enter();
        Part(player, "RemoteManager").Calls.Speak(loudness);
    }

    string Code(int player)
    {
        using var _ = players[player].Platform.Enter();
        return Part(player, "RemoteRoom").ID;
    }

    /// <summary>All three in a lobby and in its voice room.</summary>
    string Gather()
    {
        // This is the code of the lobby. Tests that need the voice room's code read it through
        // Code.
        var code = Host(0);
        Join(1, code);
        Join(2, code);
        Tap(1, "Join voice");
        Assert.True(Sees(1, "The host can open a voice room, so that everyone can talk"));
        Tap(0, "Open voice");
        players.Until(() => Sees(0, "Voice room"));
        Tap(1, "Join voice");
        Tap(2, "Join voice");
        // Waits for all six directed pairs of the three players, as nobody connects to themselves.
        players.Until(() => Enumerable.Range(0, 3).All(a => Enumerable.Range(0, 3).All(b => a == b || Hears(a, b))));
        Assert.Equal(Code(0), Code(2));
        return code;
    }

    [Fact]
    public void Friends_talk_from_the_lobby_on_and_who_talks_is_seen()
    {
        Gather();
        // Talking starts at a loudness of exactly 300, so 299.9 must not show. The speaker is not
        // shown as talking in their own app.
        Speak(1, 299.9f);
        players.Run();
        Assert.False(SeesTalking(0, 1));
        Speak(1, 300);
        players.Run();
        Assert.True(SeesTalking(0, 1) && SeesTalking(2, 1) && !SeesTalking(1, 1) && !SeesTalking(0, 2));
        // Without new sound, the talking sign must be gone after 2.1 seconds.
        players.Run(2.1);
        Assert.False(SeesTalking(0, 1));

        // The back key closes what lies on top, not the lobby below.
        players[0].Press(Key.Escape);
        players.Run(.5);
        Assert.True(Sees(0, "In voice") && !Sees(0, "Leave this room?"));
        Tap(0, "In voice");
        players.Until(() => Sees(0, "P1") && Sees(0, "P2"));

        // One's own mute reaches everybody.
        Tap(1, "Mute");
        Speak(1, 3000);
        players.Run();
        Assert.False(SeesTalking(0, 1));

        Tap(1, "Leave");
        Tap(1, "Leave");
        players.Until(() => Sees(1, "Talk while you play. The voice room comes along from game to game."));
        players.Run();
        Assert.False(Hears(0, 1));
    }

    [Fact]
    public void A_lost_line_comes_back_by_itself()
    {
        Gather();
        // The code is read before the break, so that the wait below can prove a return to the same
        // room.
        var code = Code(1);
        players[1].Press(Key.Escape);
        players.Network.Break(code, Uid(1));
        // Gives the break time to take effect. Otherwise the condition below could hold at once,
        // on the old connection.
        players.Run(.1);
        players.Until(() => Code(1) == code && Hears(0, 1) && Hears(1, 0), 30);
        Speak(1, 3000);
        players.Run();
        Assert.True(SeesTalking(0, 1));
    }

    [Fact]
    public void A_friend_can_be_followed_into_another_game()
    {
        Gather();
        // Closes what lies on top in each app, so that the next Escape of player 2 reaches the
        // lobby.
        foreach (var player in (int[])[0, 1, 2])
            players[player].Press(Key.Escape);
        players.Run(.5);
        // Player 2 opens a room elsewhere, and the voice room stays.
        players[2].Press(Key.Escape);
        Tap(2, "Leave");
        Tap(2, "Mastermind");
        Tap(2, "New room");
        players.Until(() => Sees(2, "In voice"));
        Tap(0, "In voice");
        Tap(0, "Follow");
        players.Until(() => Sees(0, "P2") && Sees(0, "I'm ready"));
        Assert.True(Sees(0, "In voice"));
    }
}
