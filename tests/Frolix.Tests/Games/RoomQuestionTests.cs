using Frolix.Devtools;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Tests.Games;

/// <summary>Questions of online games that are open when the state of the room changes.</summary>
public sealed class RoomQuestionTests
{
    [Theory]
    [InlineData("Draw_Playing/give-up", Wolf.StateID.draw_start, false)]
    [InlineData("Cover_Online_Playing/asking", Wolf.StateID.spy_resolve, false)]
    [InlineData("RM_Playing/leaving", Wolf.StateID.rummi_end, false)]
    [InlineData("Wolf_Playing/vote-ask", Wolf.StateID.night_start, false)]
    [InlineData("Cover_Online_Playing/leaving", Wolf.StateID.spy_resolve, true)]
    [InlineData("MM_Playing/leaving", Wolf.StateID.mastermind_end, false)]
    public void A_question_closes_when_it_no_longer_applies(string sample, Wolf.StateID nextState, bool staysOpen)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = sample });
        Assert.True(stage.RunUntil(() => Question() != null));
        stage.Run(1);
        var question = Question();
        using (stage.Platform.Enter())
            new GameDirector(user.room).Enter(nextState);
        stage.Run(1);
        Assert.Equal(staysOpen, Question() == question);

        DialogPanel? Question() => stage.Scene.Root.Tree().OfType<DialogPanel>().FirstOrDefault(dialog => dialog.IsActive);
    }
}
