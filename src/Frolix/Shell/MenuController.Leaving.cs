using Frolix.Engine;
using static Frolix.Room.Wolf;

namespace Frolix.Shell;

/// <summary>The questions before players lose a game, drawings or a film.</summary>
public sealed partial class MenuController
{
    /// <summary>When the player last tried to close the window.</summary>
    double closingRequestedAt;

    /// <summary>Whether a game is running, in the online room or at this table.</summary>
    static bool IsGameRunning =>
        !user.room.HasLeft() && user.room.roomStatus.status == StatusID.playing
        || IsLocalGameRunning;

    /// <summary>Whether the player looks at drawings or an unsaved film of the last game, which can't be opened again.</summary>
    bool HasResultToSave => CurrentRoomScreen is { HasDrawingsToSave: true } || Charades.HasUnsavedFilm;

    /// <summary>
    /// Whether the player looks at drawings that the room has already deleted.
    /// Until then, a player who restarts the app can return to them.
    /// </summary>
    bool AreDrawingsOnlyLocal =>
        CurrentRoomScreen is { HasDrawingsToSave: true }
        && (user.room.HasLeft() || user.room.roomStatus.status == StatusID.waiting);

    /// <summary>
    /// Runs an action that leads away from the current screen.
    /// Asks first if a game is running, or if the player would lose drawings or a film.
    /// </summary>
    /// <param name="question">The question if a game is running.</param>
    internal void LeaveGameTo(Action action, string question)
    {
        if (HasResultToSave)
            user.dialog.AskToStay(user.loc("Room_result_leave"), "common_btn_leave", action, isOver: () => !HasResultToSave);
        else if (IsGameRunning)
            user.dialog.AskToStay(question, "common_btn_leave", action, isOver: () => !IsGameRunning);
        else
            action();
    }

    /// <summary>
    /// Whether the window can close immediately. If a local game or the last drawings would be lost,
    /// or friends are in a room on this computer, the players are asked first. Closing the window again also confirms.
    /// </summary>
    /// <param name="closeWindow">Called when the players confirm.</param>
    public bool ConfirmClosing(Action closeWindow)
    {
        var question = ClosingQuestion();
        if (b_require_update || question.Length == 0)
            return true;
        if (currentViewEnum == UIView.Dialog && user.dialog.Message == question)
        {
            // The second click of a double click isn't an answer.
            var hasReadQuestion = Clocks.RealTime - closingRequestedAt > 1;
            closingRequestedAt = Clocks.RealTime;
            return hasReadQuestion;
        }

        closingRequestedAt = Clocks.RealTime;
        PauseGame();
        // If the friends are gone within 5 s, they had already left before the question opened, so the window closes.
        // Later, they may only have lost their connection.
        var closesAutomaticallyUntil = user.guests.Count > 0 ? Clocks.RealTime + 5 : 0;
        user.dialog.AskToStay(question, "common_btn_close", closeWindow, isOver: () =>
        {
            var isOver = ClosingQuestion().Length == 0;
            if (isOver && Clocks.RealTime < closesAutomaticallyUntil)
                closeWindow();
            return isOver;
        });
        return false;

        string ClosingQuestion()
        {
            var games = LocalGames.Select(game => game.ClosingQuestion);
            var drawings = AreDrawingsOnlyLocal ? user.loc("Room_result_leave") : "";
            var guests = user.guests.Count > 0 ? user.loc("Room_guests") : "";
            return string.Join('\n', games.Append(drawings).Append(guests).Where(text => text.Length > 0));
        }
    }
}
