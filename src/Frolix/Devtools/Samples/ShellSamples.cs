using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Devtools.Samples;

/// <summary>Title, game chooser, dialogs, settings.</summary>
static class ShellSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("Title/start", () => user.menu.AddViewOnTop(UIView.Title, true, false)),
        new("ChooseGame/all", () => OpenChooser("")),
        new("ChooseGame/open", () => OpenChooser("charades")),
        new("ChooseGame/tools-open", () => OpenChooser("wheel")),
        new("Dialog/plain", () => OverTitle(() => user.dialog.Show(user.loc("error_version"), null))),
        new("Dialog/leaving", () => OverTitle(() => user.dialog.AskToStay(user.loc("Room_result_leave"), "common_btn_leave", () => { }))),
        new("Dialog/sized", () => OverTitle(() => user.dialog.ShowJson(
            """{"type":2,"fontsize":54}""", user.loc("Calc_Big2_Setting_info_place"), null, () => { }, _ => { }))),
        new("Dialog/titled", () => OverTitle(() => user.dialog.ShowJson(
            """{"type":3,"width":1200,"height":700,"fontsize":44}""",
            $"{user.loc("common_new")}\\{user.loc("Draw_Setting_mode_b_info")}", null, null, _ => { }))),
        new("Dialog/closing", () => OverTitle(() =>
        {
            user.guests.Count = 2;
            user.menu.ConfirmClosing(() => { });
        })),
        new("Dialog/two-ways", () => OverTitle(() => user.dialog.Choose("Main_server_again", "Main_server_there", () => { }, "Main_server_here", () => { }))),
        new("Settings/start", () => OverTitle(() => user.menu.AddViewOnTop(UIView.Settings, false, false))),
        new("Settings/friends-server", () => OverTitle(() =>
        {
            ServerFinder.ChooseServer("friends.example:5005");
            user.menu.AddViewOnTop(UIView.Settings, false, false);
        })),
        new("Settings/feedback", () => OverTitle(() =>
        {
            user.menu.AddViewOnTop(UIView.Settings, false, false);
            user.menu.AfterTweening(() => user.menu.Screen<SettingsComponent>(UIView.Settings).OpenFeedbackForm());
        })),
        new("History_List/none", () => user.menu.AddViewOnTop(UIView.History_List, true, false)),
        new("History_List/some", () =>
        {
            for (var day = 1; day <= 9; day++)
                user.data.CreateHistoryEntry($"sample-{day}", $"0{day} - 05 - 2026  21:3{day}", Wolf.GameID.rummi);
            user.menu.AddViewOnTop(UIView.History_List, true, false);
        }),
        new("Update/needed", () => OverTitle(() =>
        {
            UpdateComponent.Instance.Init("Frolix 2 is here, with more stalls than ever. This version can't join the others any more.");
            user.menu.AddViewOnTop(UIView.Update, false, false);
        })),
    ];

    static void OverTitle(Action open)
    {
        user.menu.AddViewOnTop(UIView.Title, true, false);
        open();
    }

    static void OpenChooser(string stall)
    {
        var hub = user.menu;
        hub.AddViewOnTop(UIView.ChooseGame, true, false);
        hub.AfterTweening(() => hub.Screen<ChooseGameComponent>(UIView.ChooseGame).PlayAnim(stall));
    }
}
