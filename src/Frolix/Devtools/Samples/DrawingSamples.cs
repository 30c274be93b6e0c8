/*
 * Sets up one sample, the drawing screen built by hand in a draw_phone room. The board controller
 * is given the room and the sheet, the pen tray is given that controller, and all three end up in
 * one StagePanel.
 */
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using Frolix.Room;

namespace Frolix.Devtools.Samples;

/// <summary>The canvas and the pens of both drawing games.</summary>
static class DrawingSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("Drawing/sheet", () => SampleRoom.Open(Wolf.GameID.draw_phone, 0, _ =>
        {
            var sheet = new RemoteDrawable { Anchor = Anchor.TopLeft };
            var board = new WolfRoom_BoardController(user.room, sheet);
            var pens = new PenTray(board) { Anchor = Anchor.Left };
            Platform.Current.Scene.Root.Add(new StagePanel(Theme.Game("draw"))
            {
                Top = new TopBar("game_draw"),
                Content = [sheet],
                Counter = new Counter(Theme.TrayTop)
                {
                    Children =
                    [
                        pens,
                        new PrimaryButton("DrawPhone_draw_finish", "check") { Anchor = Anchor.Right, Width = 330, Height = 112 },
                    ],
                },
                Components = [board],
            });
            // Runs once the panel that holds board, tray and sheet is in the scene. The snail's
            // steps are replayed before NewStroke, so the new stroke comes after them.
            board.SyncBoard("1_1_2_board", drawing: true);
            pens.Init(.25f);
            sheet.ReplaySteps(Doodle.Of("snail", Theme.Ink), skipUndo: false);
            sheet.NewStroke();
        })),
    ];
}
