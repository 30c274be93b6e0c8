using System.Numerics;
using Frolix.Engine;
using Frolix.Games.Tiles;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Tests.Room;

namespace Frolix.Tests.Games;

/// <summary>Dragging tiles on the table and the rack.</summary>
public sealed class TilesTableTests
{
    const double FrameTime = 1 / 60.0;

    /// <summary>The upper row of the sample shows red 4 to 7 from column 6 on.</summary>
    [Fact]
    public void A_dragged_tile_stays_under_the_pointer_and_other_tiles_make_room()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "RM_Playing/middle" });
        using var app = stage.Platform.Enter();
        stage.Run(4);
        var board = Find<RummiBoard>(stage);
        var input = stage.Platform.Input;
        var tile = Tiles(stage).First(tile => tile.id == user.room.roomStatus.rummiHands_current![1][0]);
        var rackPosition = tile.WorldPosition;
        var red4 = Tiles(stage).Single(other => other.id == 17);
        var red4Start = red4.WorldPosition;

        Vector2 gripOffset = new(9, 12);
        var start = rackPosition + gripOffset;
        var target = board.ToWorld(board.PositionOf(6, 4)) + gripOffset;
        input.PointerDown(start);
        for (var i = 0; i <= 30; i++)
        {
            var pointer = Vector2.Lerp(start, target, i / 30f);
            input.PointerMoved(pointer);
            stage.Run(FrameTime);
            Assert.True(Vector2.Distance(pointer, tile.WorldPosition + gripOffset) < .1f, $"frame {i}");
        }
        stage.Run(.15);
        var red4Moved = red4.WorldPosition;
        Assert.True(Vector2.Distance(red4Start, red4Moved) > 90);
        stage.Run(.5);
        Assert.Equal(red4Moved, red4.WorldPosition);

        // If the dragged tile moves on, the other tiles return.
        input.PointerMoved(board.ToWorld(board.PositionOf(12, 1)));
        stage.Run(.16);
        Assert.Equal(red4Start, red4.WorldPosition);

        // A tile that is dropped outside of the table returns to the rack. On the table, it stays.
        input.PointerMoved(new Vector2(900, 300));
        input.PointerUp(new Vector2(900, 300));
        stage.Run(.3);
        Assert.Equal(rackPosition, tile.WorldPosition);
        stage.Drag(start, target);
        stage.Run(.3);
        Assert.Equal(TileMark.New, tile.Mark);
        Assert.Contains("Done", stage.Texts());

        stage.Tap("RM_Playing_btn_restore");
        stage.Run(.5);
        Assert.Equal((rackPosition, red4Start), (tile.WorldPosition, red4.WorldPosition));
        Assert.Contains("Draw a tile", stage.Texts());

        // A second tap changes nothing.
        stage.Tap("RM_Playing_btn_restore");
        stage.Run(.5);
        Assert.Equal((rackPosition, red4Start), (tile.WorldPosition, red4.WorldPosition));
    }

    [Fact]
    public void Without_tiles_to_draw_a_player_is_asked_before_the_game_ends_for_everyone()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "RM_Playing/no-tiles-left" });
        using var app = stage.Platform.Enter();
        stage.Run(5);
        Assert.Contains("End the game for everyone?", stage.Texts());
        stage.Press(Key.Enter);
        stage.Press(Key.Escape);
        stage.Run(2);
        Assert.Equal(Wolf.StatusID.playing, user.room.roomStatus.status);

        for (var tap = 0; tap < 2; tap++)
        {
            stage.Tap("RM_Playing_btn_end");
            stage.Run(1.2);
        }
        Assert.Equal(Wolf.StatusID.rummi_end, user.room.roomStatus.status);
    }

    [Fact]
    public void All_players_with_the_fewest_points_win()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "RM_Playing/result-tie" });
        stage.Run(7);
        var texts = stage.Texts();
        Assert.Equal(2, texts.Count(text => text == "Winner"));
        Assert.Equal(["3", "4", "5"], texts.Where(text => text is ['1' or '2' or '3' or '4' or '5']));
    }

    [Fact]
    public void The_messages_close_when_the_game_ends()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "RM_Playing/say-something" });
        stage.Run(3);
        Assert.NotNull(stage.Find("rm_msg_hk_1"));
        using (stage.Platform.Enter())
            user.room.EarlyEndGame();
        stage.Run(3);
        Assert.True(stage.Shows("All tiles counted"));
    }

    [Fact]
    public void The_alarm_sounds_only_while_the_player_can_still_move_tiles()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "RM_Playing/middle" });
        stage.Run(4);
        var (count, wasPlaying) = (0, false);
        while (stage.Shows("Draw a tile"))
        {
            stage.Run(FrameTime);
            var isPlaying = stage.PlayingSounds().Any(sound => sound.Contains("alert", StringComparison.Ordinal));
            if (isPlaying && !wasPlaying)
                count++;
            wasPlaying = isPlaying;
        }
        Assert.Equal((5, false), (count, wasPlaying));
    }

    /// <summary>A tile above or below the board adds a row to it, in wide, narrow and high windows.</summary>
    [Theory]
    [InlineData(1600, 900)]
    [InlineData(1024, 768)]
    [InlineData(720, 1280)]
    public void A_tile_can_be_dropped_above_and_below_the_board(int width, int height)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "RM_Playing/middle" });
        stage.Resize(width, height);
        stage.Run(4);
        using var app = stage.Platform.Enter();
        var board = Find<RummiBoard>(stage);
        var cell = board.PositionOf(1, 1) - board.PositionOf(0, 0);
        var farthest = Math.Max(.45f, (board.Size.Y / 2 - board.PositionOf(0, 5).Y) / cell.Y);
        (float RowFraction, bool IsBelow)[] targets = [(farthest, false), (-.45f, false), (.45f, true), (-farthest, true)];
        foreach (var (rowFraction, isBelow) in targets)
        {
            var hand = user.room.roomStatus.rummiHands_current![1];
            var data = user.room.roomStatus.rummiBoard_current!;
            var tile = Tiles(stage).First(tile => tile.id == hand[0]);
            var target = isBelow ? board.PositionOf(data.minX, data.minY - 1) : board.PositionOf(data.minX, data.maxY + 1);
            stage.Drag(tile.WorldPosition, board.ToWorld(target + new Vector2(0, rowFraction * cell.Y)), .2);
            stage.Run(.4);
            Assert.Equal(TileMark.New, tile.Mark);
            stage.Tap("RM_Playing_btn_restore");
            stage.Run(.5);
        }
    }

    /// <summary>Other changes in the room, for example a player's new picture, keep the marks.</summary>
    [Fact]
    public void Wrong_tiles_stay_marked_until_the_board_changes()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "RM_Playing/wrong" });
        stage.Run(3);
        var wrong = Tiles(stage).Count(tile => tile.Mark == TileMark.Wrong);
        Assert.Equal(6, wrong);

        using (stage.Platform.Enter())
            user.room.UploadPlayer(user.room.selfPlayer);
        stage.Run(.2);
        Assert.Equal(wrong, Tiles(stage).Count(tile => tile.Mark == TileMark.Wrong));

        stage.Tap("RM_Playing_btn_restore");
        stage.Run(.2);
        Assert.DoesNotContain(Tiles(stage), tile => tile.Mark == TileMark.Wrong);
    }

    /// <summary>The room confirms the first move only after the player has made the second one.</summary>
    [Fact]
    public void Delayed_updates_from_the_room_do_not_move_the_players_tiles()
    {
        using var table = new Table();
        var host = table.OpenRoom(Wolf.GameID.rummi)[0];
        var stage = table.AddApp();
        using var app = stage.Platform.Enter();
        Assert.False(table.Wait(user.room.JoinGame(Wolf.GameID.rummi, host.Room.ID)).failed);
        user.menu.Refresh();
        table.Run();
        host.Start(settings => settings.rummi_turn_time = -1);
        table.Run(3);
        if (host.Room.roomStatus.turn == host.Room.self_pid)
            host.Do(room => room.SetSelfPlayerAction(Wolf.PlayerActionID.rummi_pass));
        table.Run(2);

        var board = Find<RummiBoard>(stage);
        var firstTiles = user.room.roomStatus.rummiHands_current![user.room.self_pid].Take(3);
        RummiTileInstance[] hand = [.. firstTiles.Select(id => Tiles(stage).Single(tile => tile.id == id))];
        (RummiTileInstance Tile, int X, int Y)[] moves =
        [
            (hand[0], 3, 4), (hand[1], 6, 3), (hand[2], 9, 2),
            // The last tile is moved away and back.
            (hand[2], 3, 1), (hand[2], 9, 2),
        ];
        foreach (var (tile, x, y) in moves)
        {
            stage.Drag(tile.WorldPosition, board.ToWorld(board.PositionOf(x, y)), .1);
            // Messages need a fifth of a second.
            stage.Run(.2);
            table.Run(FrameTime);
        }

        Vector2[] positions = [.. hand.Select(tile => tile.WorldPosition)];
        for (var i = 0; i < 60; i++)
        {
            table.Run(FrameTime);
            Assert.Equal(positions, hand.Select(tile => tile.WorldPosition));
        }
        Assert.Equal(3, host.Room.roomStatus.rummiBoard_current!.tiles.Count);
    }

    static T Find<T>(Stage stage) => stage.Scene.Root.Tree().OfType<T>().Single();

    static IEnumerable<RummiTileInstance> Tiles(Stage stage) => stage.Scene.Root.Tree().OfType<RummiTileInstance>();
}
