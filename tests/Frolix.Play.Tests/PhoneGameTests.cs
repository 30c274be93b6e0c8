using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using SkiaSharp;

namespace Frolix.Play.Tests;

/// <summary>Four players play whole games of telephone drawing.</summary>
public sealed class PhoneGameTests() : OnlinePlay(4, "Draw_Main/telephone")
{
    const string DrawPrompt = "Draw this", DescribePrompt = "What is this?",
        Done = "Done", Again = "Play again", CancelReady = "Not yet";

    [Fact]
    public void A_game_reaches_the_album_although_players_leave_and_connections_fail()
    {
        players.KeepRooms();
        StartGame();
        // An empty text can't be submitted, and the text field keeps the focus.
        Tap(1, Done);

        // The server is away for so long that all players are asked whether to return. Their unfinished texts are kept.
        for (var i = 0; i < 4; i++)
            players[i].Type("Text ");
        players.RestartServer(45);
        for (var i = 0; i < 4; i++)
            Tap(i, "Wolf_Join_Dlink_btn_yes");
        for (var i = 0; i < 4; i++)
            Write(i, $"{i}");
        WaitForAll(DrawPrompt, 0, 1, 2, 3);

        // The host leaves, and another player loses the connection while drawing.
        for (var i = 0; i < 4; i++)
            Scribble(i);
        players[0].Press(Key.Escape);
        Tap(0, "common_btn_leave");
        players.WaitUntil(() => Enumerable.Range(1, 3).Any(i => Sees(i, "You're the host now")));
        WaitForAll("Done 0/3", 1, 2, 3);
        players[3].Platform.ReportSleep(true);
        players.Run(5);
        players[3].Platform.ReportSleep(false);
        players.WaitUntil(() => Sees(3, DrawPrompt) && StrokeCount(3) == 1, 20);
        Scribble(3);
        for (var i = 1; i < 4; i++)
            Tap(i, Done);

        // Players who describe a drawing see all its strokes, even if its drawer has left.
        WaitForAll(DescribePrompt, 1, 2, 3);
        players.WaitUntil(() => Enumerable.Range(1, 3).All(i => StrokeCount(i) > 0));
        Write(1, "Spaghetti");
        Write(2, "");
        players.Run(1);
        Assert.True(Sees(2, "Nothing. Not even a dot") && !Sees(2, DescribePrompt));
        Tap(1, "DrawPhone_edit");
        players.WaitUntil(() => Sees(1, Done));
        Write(1, "!");
        Write(3, "A map");
        WaitForAll(DrawPrompt, 1, 2, 3);

        // The time ends before any player has finished.
        for (var i = 1; i < 4; i++)
            Scribble(i);
        players.WaitUntil(() => Enumerable.Range(1, 3).All(i => Sees(i, "The album is ready. Gather round")), 80);

        var host = Enumerable.Range(1, 3).Single(i => Sees(i, "Open album"));
        Tap(host, "Draw_Phone_Result_btn_start");
        for (var chain = 1; chain < 4; chain++)
        {
            players.WaitUntil(() => Sees(host, "Next chain"), 60);
            Tap(host, "Draw_Phone_Result_btn_next");
        }
        players.WaitUntil(() => Enumerable.Range(1, 3).All(i => Sees(i, Again)), 60);
        players.Run(1);
        Assert.Contains("P0", players[1].Texts()); // the player who has left is still in the album
        Assert.All((int[])[2, 3], i => Assert.Equal(players[1].Texts(), players[i].Texts()));

        // A player who restarts the app sees the same page as the others.
        var other = host == 1 ? 2 : 1;
        players.Stop(other);
        players.Start(other);
        Tap(other, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(other, Again) && StrokeCount(other) > 0);

        players[host].Tap("Draw_Phone_Result_btn_share");
        players.WaitUntil(() => PictureCount(host) == 1);
        using (var picture = SKBitmap.Decode(Directory.GetFiles(players[host].Platform.Albums.Pictures, "*.jpg")[0]))
        {
            Assert.Equal(750, picture.Width);
            // The background fills the whole picture.
            Assert.InRange(picture.GetPixel(749, picture.Height - 1).Red, picture.GetPixel(740, picture.Height - 9).Red - 12, 255);
        }

        // Another chain within the same second is another picture.
        players[host].Tap("chain_2");
        players.WaitUntil(() => players[host].Find("Draw_Phone_Result_btn_share") is Pressable { Enabled: true });
        players[host].Tap("Draw_Phone_Result_btn_share");
        players.WaitUntil(() => PictureCount(host) == 2);

        players[host].Tap("Draw_Phone_Result_btn_share_all");
        players.Run(1, frameTime: .1); // a slow computer
        players.WaitUntil(() => PictureCount(host) == 2 + 4 && Sees(host, "Save all"));
        // Each picture contains the paper of the last drawing.
        Assert.All(Directory.GetFiles(players[host].Platform.Albums.Pictures, "*.jpg"), file =>
        {
            using var picture = SKBitmap.Decode(file);
            Assert.InRange(picture.GetPixel(60, picture.Height - 60).Green, 250, 255);
        });

        // The host returns to the lobby first. The others can continue to look at the album.
        Tap(host, Again);
        players.WaitUntil(() => Sees(host, CancelReady));
        Assert.True(Sees(other, Again));
        players.Network.KillServer(); // the album doesn't need the server
        players.Run(60, frameTime: .05);
        HashSet<string> shownTexts = [];
        for (var chain = 1; chain <= 4; chain++)
        {
            Tap(other, $"chain_{chain}");
            players.WaitUntil(() => players[other].Texts().Any(text =>
                text.StartsWith("Text ", StringComparison.Ordinal) && shownTexts.Add(text)));
        }

        // The pictures are saved even if the player leaves the album.
        players[other].Tap("Draw_Phone_Result_btn_share_all");
        players[other].Tap(Again);
        players.RestartServer(0);
        Tap(other, "Wolf_Join_Dlink_btn_yes");
        Tap(other, Ready);
        players.WaitUntil(() => Sees(other, CancelReady) && Sees(other, "Players: 3"));
        players.WaitUntil(() => PictureCount(other) == 4);
    }

    [Fact]
    public void A_sentence_that_is_handed_in_stays_until_its_page_has_moved_out()
    {
        StartGame();
        for (var i = 0; i < 3; i++)
            Write(i, $"Text {i}");
        players[3].Type("Text 3");
        players.Run(.1);
        players[3].Tap(Done);
        for (; !Sees(0, DrawPrompt); players.Run(1 / 60.0))
            Assert.True(Sees(0, "Text 0"));
    }

    [Fact]
    public void A_player_who_leaves_before_the_start_can_return_and_see_the_album()
    {
        var code = Gather();
        players.Run(1);
        players[1].Press(Key.Escape);
        Tap(1, "common_btn_leave");
        WaitForAll("Players: 3", 0);
        Tap(0, "RoomSetting_btn_start");
        WaitForAll("Write something for a friend to draw", 0, 2, 3);

        Tap(1, "ChooseGame_draw");
        Tap(1, "ChooseGame_draw_btn_phone");
        Tap(1, "Main_btn_join");
        players[1].Type(code);
        players[1].Press(Key.Enter);
        WaitForAll("You're sitting this one out. You'll play in the next game.", 1);

        int[] participants = [0, 2, 3];
        foreach (var i in participants)
            Write(i, $"Text {i}");
        WaitForAll(DrawPrompt, participants);
        Assert.All(participants, i =>
            Assert.Contains(players[i].Texts(), text => text.StartsWith("Text ", StringComparison.Ordinal)));

        foreach (var i in participants)
        {
            Scribble(i);
            Tap(i, Done);
        }

        WaitForAll(DescribePrompt, participants);
        players.WaitUntil(() => participants.All(i => StrokeCount(i) > 0));
        foreach (var i in participants)
            Write(i, "A map");
        WaitForAll("The album is ready. Gather round", 0, 1, 2, 3);

        Tap(0, "Draw_Phone_Result_btn_start");
        for (var chain = 1; chain < 3; chain++)
        {
            players.WaitUntil(() => Sees(0, "Next chain"), 60);
            Tap(0, "Draw_Phone_Result_btn_next");
        }
        players.WaitUntil(() => Enumerable.Range(0, 4).All(i => Sees(i, Again)), 60);
    }

    [Fact]
    public void Keys_do_not_reach_the_game_below_the_voice_panel()
    {
        Gather();
        players.Do(1, () => user.remote_menu.Open());
        Tap(0, "RoomSetting_btn_start");
        WaitForAll("Write something for a friend to draw", 0, 2, 3);
        players.Run(2);

        players[1].Type("Hidden");
        players[1].Press(Key.Enter);
        players.Run(1);
        Assert.False(Ask(1, room => room.selfPlayerAction.confirmed));
        CloseVoice();
        Write(1, "A cat");
        players.WaitUntil(() => Ask(1, room => room.selfPlayerAction is { confirmed: true, target: "A cat" }));

        foreach (var i in (int[])[0, 2, 3])
            Write(i, $"Text {i}");
        WaitForAll(DrawPrompt, 0, 1, 2, 3);
        Scribble(1);
        players.Do(1, () => user.remote_menu.Open());
        players.Run(1);
        players[1].Press(Key.Z, control: true);
        CloseVoice();
        Assert.Equal(1, StrokeCount(1));

        void CloseVoice()
        {
            players[1].Press(Key.Escape);
            players.Run(1);
            Assert.True(Sees(1, Done) && !Sees(1, "Leave the game?"));
        }
    }

    /// <summary>The last text is submitted just before the host's app, the room server or both fail.</summary>
    [Theory]
    [InlineData(1, true, false)]
    [InlineData(2, true, true)]
    [InlineData(0, false, true)]
    [InlineData(20, false, true)]
    public void Submitted_texts_reach_the_next_player_even_if_the_host_or_the_server_fails(
        int frames, bool hostDies, bool serverDies)
    {
        players.KeepRooms();
        StartGame();
        for (var i = 1; i < 4; i++)
            Write(i, $"Text {i}");
        players[0].Type("The host's");
        players.Run(1);

        players[0].Tap(Done);
        if (frames > 0)
            players.Run(frames / 60.0);
        Assert.Equal(frames > 0, Sees(0, "Edit"));
        if (hostDies)
            players.Stop(0);
        if (serverDies)
            players.RestartServer(1);

        int[] remainingPlayers = hostDies ? [1, 2, 3] : [0, 1, 2, 3];
        players.WaitUntil(() => remainingPlayers.All(i => Sees(i, DrawPrompt)), 30);
        Assert.Contains(remainingPlayers, i => Sees(i, "The host's"));
    }

    void StartGame()
    {
        Gather();
        Tap(0, "RoomSetting_btn_start");
        WaitForAll("Write something for a friend to draw", 0, 1, 2, 3);
        players.Run(1);
    }

    /// <summary>Brings all players to the settings. Returns the code of the room.</summary>
    string Gather()
    {
        var code = HostRoom(0);
        for (var i = 1; i < 4; i++)
            Join(i, code);
        WaitForAll("Players: 4", 0, 1, 2, 3);
        for (var i = 0; i < 4; i++)
            Tap(i, Ready);
        Tap(0, Next);
        players.WaitUntil(() => Sees(0, "Start"));
        return code;
    }

    void Write(int player, string text)
    {
        players.Run(1);
        players[player].Type(text);
        Tap(player, Done);
    }

    void Scribble(int player)
    {
        players.Run(1);
        var sheet = Sheet(player)!;
        players[player].Drag(sheet.WorldPosition - new Vector2(300, 100), sheet.WorldPosition + new Vector2(300, 100));
        players.Run(.5);
    }

    RemoteDrawable? Sheet(int player) => players[player].Scene.Root.ActiveTree().OfType<RemoteDrawable>().FirstOrDefault();

    int StrokeCount(int player) => Sheet(player)?.Drawing.steps.Select(step => step.stroke).Append(0).Max() ?? 0;

    int PictureCount(int player)
    {
        var folder = players[player].Platform.Albums.Pictures;
        return Directory.Exists(folder) ? Directory.GetFiles(folder, "*.jpg").Length : 0;
    }

    void WaitForAll(string text, params int[] participants) => players.WaitUntil(() => participants.All(i => Sees(i, text)));
}
