using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Asks a player to take over from a moderator who doesn't return.
/// The screen must add <see cref="Panel"/> and call <see cref="Step"/>.
/// </summary>
sealed class TakeOverQuestion
{
    bool lacksModerator;

    public TakeOverQuestion() => Panel = new DialogPanel("Wolf_MC_take_over")
    {
        Active = false,
        Message = { Key = "Wolf_MC_take_over_desc" },
        // If the connection is lost for a moment, the question stays open.
        GetSubject = () => room.connected && !room.HasLeft() ? rules.IsAskedToTakeOver : null,
        Buttons =
        [
            new SoftButton("Wolf_MC_btn_take_over", "eye") { Tapped = () => Panel!.Close(() => Answer(true)) },
            new Button(ButtonKind.Primary, "Wolf_MC_btn_stay_out", takesBackKey: true)
            {
                Tapped = () => Panel!.Close(() => Answer(false)),
            },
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

    /// <summary>Must be called in every frame while the screen is shown.</summary>
    /// <param name="redraw">Called when the time to wait for the moderator is over. The room sends no event for that.</param>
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
        // The player may just be turning over their card.
        GenericMenuViewComponent.FindScreen(Panel)?.IgnoreTaps();
    }

    /// <summary>An answer that comes too late is ignored.</summary>
    static void Answer(bool agrees)
    {
        if (!rules.IsAskedToTakeOver)
            return;
        rules.AnswerTakeOver(agrees);
        if (!agrees && rules.LacksModerator && rules.ModeratorCandidate == null)
            RoomScreen.ShowToast("Wolf_MC_nobody");
    }
}
