using Frolix.Devtools;
using Frolix.Engine;
using Frolix.Games.Werewolf;
using Frolix.Room;
using static Frolix.Room.Wolf;

namespace Frolix.Play.Tests;

/// <summary>
/// No player learns secrets too early, even with a slow device or connection.
/// Player 0 is the host and has seat 1, and so on.
/// </summary>
public sealed class WerewolfSecretsTests() : WerewolfFriends(6)
{
    const string DeadText = "You are dead. Watch, and don't say a word";

    [Fact]
    public void Players_who_can_still_shoot_do_not_learn_the_roles()
    {
        StartGame([JobID.wolf, JobID.hunter, JobID.peasant, JobID.wolf_king, JobID.witch, JobID.peasant], room =>
        {
            Kill(room, 2, EventID.wolf_kill);
            Kill(room, 3, EventID.witch_kill).last_word = true;
            // Players who were poisoned can't shoot.
            Kill(room, 4, EventID.witch_kill);
            new GameDirector(room).Next();
        });

        players.WaitUntil(() => Sees(2, "Your last words") && Sees(3, DeadText));
        players.Run(1);
        Assert.False(Sees(1, DeadText) || Sees(2, DeadText));

        Tap(2, "wolf_txt_btn_skip_speak");
        players.WaitUntil(() => Sees(1, "Skip") && Sees(2, DeadText));
        Assert.False(Sees(1, DeadText));
        Tap(1, "wolf_txt_btn_skip");
        Tap(1, "wolf_txt_btn_no_shot");
        players.WaitUntil(() => Sees(1, DeadText), 20);
    }

    /// <summary>The player whom the wolf lady has charmed dies with her, and learns it together with the others.</summary>
    [Fact]
    public void The_result_of_a_vote_is_announced_before_its_consequences()
    {
        var code = StartGame([JobID.wolf, JobID.wolf_lady, JobID.peasant, JobID.witch, JobID.peasant, JobID.peasant], room =>
        {
            room.PlayerInfo(room.UID(2)).other = room.UID(3);
            var director = new GameDirector(room);
            // The first call starts the speeches, the second one the vote.
            director.Enter(StateID.day);
            director.Enter(StateID.day);
        });

        for (var player = 5; player >= 0; player--)
        {
            Vote(player, "Seat 2");
            players.WaitUntil(() => player == 0 || Sees(player, "Got it. Waiting for the others"));
            if (player != 4)
                continue;
            // A short disconnect changes nothing.
            Disconnect(4, code);
            players.WaitUntil(() => !Sees(4, "Got it. Waiting for the others"));
            players.WaitUntil(() => Sees(4, "Got it. Waiting for the others"));
            Assert.False(Sees(4, "Who is a wolf? Time to vote"));
        }

        while (!players[2].Texts().Any(text => text.Contains("is voted out", StringComparison.Ordinal)))
        {
            Assert.False(Sees(2, DeadText));
            players.Run(.05);
        }
        players.WaitUntil(() => Sees(2, DeadText), 30);
    }

    [Fact]
    public void The_gargoyle_can_see_only_one_role_a_night()
    {
        var code = StartGame([JobID.peasant, JobID.gargoyle, JobID.witch, JobID.wolf, JobID.peasant, JobID.peasant], room =>
            new GameDirector(room).Enter(StateID.night_gargoyle));
        players.WaitUntil(() => Sees(1, "Whose role do you want to see?"));

        // The host's device hangs, so the turn doesn't end.
        players.HangingPlayers.Add(0);
        Tap(1, "Seat 3");
        Tap(1, "wolf_txt_btn_look");
        players.WaitUntil(() => Sees(1, "Witch"));

        Disconnect(1, code);
        players.WaitUntil(() => !Sees(1, "Witch"));
        players.WaitUntil(() => Sees(1, "Witch"));
        Tap(1, "wolf_playing_return");
        players.Run(2);
        Assert.Empty(OfferedWidgets(1, "Seat "));
        Assert.False(Sees(1, "Skip"));

        players.HangingPlayers.Clear();
        players.WaitUntil(() => Ask(0, room =>
            room.roomStatus.state_ended && room.RoomEventTarget(EventID.gargoyle_reveal, -1) == room.UID(3)));
    }

    /// <summary>
    /// Only the wolves may see their votes, and only at night.
    /// This also applies to a device that hangs until the next day.
    /// </summary>
    [Theory]
    [InlineData(StateID.day_start)]
    [InlineData(StateID.last_word)]
    public void A_late_device_shows_no_votes_of_the_night_by_day(StateID phase)
    {
        StartGame([JobID.peasant, JobID.wolf, JobID.wolf, JobID.peasant, JobID.peasant, JobID.peasant], _ => { });
        players.WaitUntil(() => Sees(1, "Kill nobody") && Sees(2, "Kill nobody"), 30);
        Vote(1, "Seat 4");
        Vote(2, "Seat 4");
        players.WaitUntil(() => Votes().Any() && Ask(1, room => room.roomStatus.state_ended));

        players.HangingPlayers.Add(1);
        players.WaitUntil(() => Ask(0, room => room.roomStatus.state == phase && room.TimeElasped > 6500), 120);
        players.HangingPlayers.Clear();
        players.Run(.5);
        Assert.Empty(Votes());
        Assert.DoesNotContain(players[1].Scene.Root.ActiveTree().OfType<WolfPlayingItem>(), seat =>
            seat.IsDone
            || seat.IsChosen
            || seat.ActiveTree().OfType<Sprite>().Any(sprite => sprite.Image.StartsWith("marker/", StringComparison.Ordinal)));

        IEnumerable<VoteItem> Votes() => players[1].Scene.Root.ActiveTree().OfType<VoteItem>();
    }

    void Vote(int player, string seat)
    {
        Tap(player, seat);
        Tap(player, "wolf_txt_btn_vote_marker");
    }

    static PlayerInfo Kill(WolfRoom room, int seat, EventID cause)
    {
        var info = room.PlayerInfo(room.UID(seat));
        info.is_dead = true;
        info.trigger = new() { id = cause, day = room.roomStatus.day };
        room.UploadPlayerInfo(info);
        return info;
    }
}
