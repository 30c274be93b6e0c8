using Frolix.Engine;
using Frolix.Room;
using Frolix.Server;
using Frolix.Shell;

namespace Frolix.Tests.Games;

/// <summary>
/// Each role's choices on the screen, and the events that follow from them.
/// Changes in the room don't disturb the choice.
/// </summary>
public sealed class WerewolfTurnTests
{
    [Theory]
    [InlineData("witch", "Heal", "Heal", "witch_heal 6")]
    [InlineData("witch", "Poison", "Who gets the poison?", "Seat 5", "Poison", "witch_kill 5")]
    [InlineData("witch", "Poison", "Back", "Skip", "")]
    [InlineData("oracle", "Skip", "")]
    [InlineData("oracle", "Seat 5", "Cancel", "Seat 4", "Look", "Got it", "oracle_reveal 4")]
    [InlineData("guardian", "Seat 1", "Guard", "guardian_guard 1")]
    [InlineData("guardian", "Guard nobody", "Guard nobody", "guardian_skip")]
    [InlineData("elder", "Seat 3", "Mute", "elder_mute 3")]
    [InlineData("wolf_lady", "Seat 3", "Charm", "wolf_lady_charm 3")]
    [InlineData("wolf_lady", "Skip", "wolf_lady_charm")]
    [InlineData("gargoyle", "Seat 3", "Look", "Witch", "Got it", "gargoyle_reveal 3")]
    [InlineData("cupid", "Seat 3", "And who is the second?", "Seat 4", "Shoot the arrows", "night_cupid_link 3 4")]
    [InlineData("cupid", "Seat 3", "Back", "Who is the first lover?", "Seat 4", "Seat 1", "Shoot the arrows", "night_cupid_link 1 4")]
    [InlineData("last-wolf", "Seat 4", "Kill", "Whose role do you want to see?", "Seat 3", "Look", "Got it", "gargoyle_kill 4 gargoyle_reveal 3")]
    [InlineData("last-wolf", "Kill nobody", "Kill nobody", "Whose role do you want to see?", "Skip", "gargoyle_kill gargoyle_reveal")]
    [InlineData("knight", "Power", "Reveal", "Seat 2", "Challenge", "knight_kill 2")]
    [InlineData("knight", "Power", "Reveal", "Seat 3", "Challenge", "knight_death 3")]
    [InlineData("wolf-speaks", "Power", "Self-destruct", "wolf_suicide 1")]
    [InlineData("day-speak-self", "Power", "I'm done", "none")]
    [InlineData("hunter", "Seat 4", "Shoot", "hunter_kill 4")]
    [InlineData("hunter", "Skip", "Don't shoot", "hunter_skip")]
    [InlineData("cupid", "Skip", "Put them away", "night_cupid_link")]
    public void Every_role_can_act_with_the_buttons_on_its_screen(string role, params string[] steps)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = $"Wolf_Playing/{role}" });
        stage.Run(2);
        foreach (var step in steps[..^1])
        {
            // Another player's data changes between the taps.
            using (stage.Platform.Enter())
                user.room.UploadPlayerInfo(user.room.PlayerInfo(user.room.UID(9)));
            stage.Run(1);
            var isSeat = step.StartsWith("Seat ", StringComparison.Ordinal);
            Assert.Contains(step, isSeat ? [stage.Find(step)?.Name ?? ""] : stage.Texts());
            if (!step.EndsWith('?') && step != "Witch")
                stage.Tap(step);
        }
        stage.Run(.6);
        using (stage.Platform.Enter())
        {
            Assert.True(user.room.roomStatus.state_ended);
            Assert.Equal(steps[^1], Outcome(user.room));
        }
    }

    /// <summary>The question's back button appears where the player has tapped.</summary>
    [Fact]
    public void A_double_click_on_the_poison_does_not_close_its_question()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Wolf_Playing/witch" });
        stage.Run(2);
        var position = stage.Find("wolf_txt_witch_btn_poison")!.WorldPosition;
        stage.Tap(position);
        stage.Run(.1);
        stage.Tap(position);
        stage.Run(.6);
        Assert.True(stage.Shows("Who gets the poison?"));
    }

    /// <summary>A tap on the player's own seat leaves it.</summary>
    [Fact]
    public void A_double_click_on_a_free_seat_takes_it()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Wolf_Playing/choose-seat" });
        stage.Run(2);
        var position = stage.Find("Seat 4")!.WorldPosition;
        stage.Tap(position);
        stage.Run(.2);
        stage.Tap(position);
        stage.Run(.6);
        Assert.True(stage.Shows("Change seat"));
    }

    [Fact]
    public void The_oracle_gets_the_answer_again_after_a_lost_connection()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Wolf_Playing/oracle" });
        stage.Run(2);
        stage.Tap("Seat 5");
        stage.Run(.6);
        stage.Tap("wolf_txt_btn_look");
        stage.Run(.6);

        using (stage.Platform.Enter())
            MemoryNetwork.Break(user.room.socket.Manager!);
        stage.Run(6);
        stage.Tap("wolf_playing_return");
        stage.Run(.6);
        using var _ = stage.Platform.Enter();
        var action = user.room.selfPlayerAction;
        Assert.Equal((Wolf.PlayerActionID.oracle_reveal, user.room.UID(5), true), (action.id, action.target, action.confirmed));
    }

    /// <summary>The events that the rules have created, with the seats of their players.</summary>
    static string Outcome(WolfRoom room)
    {
        var events = room.roomStatus.trigger is { id: not Wolf.EventID.wolf_kill } trigger
            ? [trigger]
            : room.roomEvents.Where(e => e.id is Wolf.EventID.gargoyle_kill or Wolf.EventID.gargoyle_reveal);
        return string.Join(' ', events.SelectMany(WordsOf));

        string[] WordsOf(Wolf.RoomEvent e)
        {
            var players = (e.target ?? "").Split(',', StringSplitOptions.RemoveEmptyEntries);
            return [$"{e.id}", .. players.Select(uid => $"{room.PID(uid)}")];
        }
    }
}
