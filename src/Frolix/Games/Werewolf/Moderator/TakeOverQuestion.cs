using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Asks whoever stands in for a moderator who doesn't come back. A screen of the moderated game holds its panel, and steps it.
/// </summary>
sealed class TakeOverQuestion
{
    bool lacksModerator;

    public TakeOverQuestion() => Panel = new DialogPanel("Wolf_MC_take_over")
    {
        Active = false,
        Message = { Key = "Wolf_MC_take_over_desc" },
        // A line that blinks leaves it open.
        GetSubject = () => room.connected && !room.HasLeft() ? rules.IsAskedToTakeOver : null,
        Buttons =
        [
            new SoftButton("Wolf_MC_btn_take_over", "eye") { Tapped = () => Panel!.Close(() => Answer(true)) },
            new Button(ButtonKind.Primary, "Wolf_MC_btn_stay_out", takesBackKey: true) { Tapped = () => Panel!.Close(() => Answer(false)) },
        ],
    };

    static WolfRoom room => user.room;

    static WolfRules rules => new(room);

    public DialogPanel Panel { get; }

    public void Reset()
    {
        lacksModerator = false;
        Panel.Active = false;
    }

    /// <summary>For every frame in which the screen is shown.</summary>
    /// <param name="redraw">That half a minute is over is no news of the room.</param>
    public void Step(Action redraw)
    {
        if (lacksModerator != rules.LacksModerator)
        {
            lacksModerator = !lacksModerator;
            redraw();
        }

        if (Panel.Active || !rules.IsAskedToTakeOver)
            return;
        Panel.Arguments = [room.Player(room.roomStatus.main_host).Face()];
        Panel.Active = true;
    }

    /// <summary>One that comes too late counts for nothing.</summary>
    static void Answer(bool agrees)
    {
        if (!rules.IsAskedToTakeOver)
            return;
        rules.AnswerTakeOver(agrees);
        if (!agrees && rules.LacksModerator && rules.ModeratorCandidate == null)
            RoomScreen.ShowToast("Wolf_MC_nobody");
    }
}
