using System.Numerics;
using Frolix.Engine;
using Frolix.Games.Drawing;
using SkiaSharp;

namespace Frolix.Play.Tests;

/// <summary>Four whole players pass their chains round, to the album.</summary>
public sealed class PhoneGameTests() : OnlinePlay(4, "Draw_Main/telephone")
{
    const string Draw = "Draw this", Describe = "What is this?", Done = "Done", Again = "Play again", IsReady = "Not yet";

    [Fact]
    public void A_game_is_played_to_its_album_though_the_host_and_a_drawer_leave()
    {
        players.KeepRooms();
        Meet();
        // There is nothing yet; the keyboard stays with the text.
        Tap(1, Done);

        // The server is away for so long that everybody is asked. What they had begun to write is still there.
        for (var i = 0; i < 4; i++)
            players[i].Type("Text ");
        players.KillServer(45);
        for (var i = 0; i < 4; i++)
            Tap(i, "Join");
        for (var i = 0; i < 4; i++)
            Write(i, $"{i}");
        All(Draw, 0, 1, 2, 3);

        // The host leaves, another player's line breaks in the middle of a drawing.
        for (var i = 0; i < 4; i++)
            Scribble(i);
        players[0].Press(Key.Escape);
        Tap(0, "Leave");
        players.Until(() => Enumerable.Range(1, 3).Any(i => Sees(i, "You're the host now")));
        players[3].Platform.Suspend(true);
        players.Run(5);
        players[3].Platform.Suspend(false);
        players.Until(() => Sees(3, Draw) && Strokes(3) == 1, 20);
        Scribble(3);
        for (var i = 1; i < 4; i++)
            Tap(i, Done);

        // Who describes sees all that was drawn, the strokes of the one who left too.
        All(Describe, 1, 2, 3);
        players.Until(() => Enumerable.Range(1, 3).All(i => Strokes(i) > 0));
        Write(1, "Spaghetti");
        Write(2, "");
        players.Run(1);
        Tap(1, "Edit");
        players.Until(() => Sees(1, Done));
        Write(1, "!");
        Write(3, "A map");
        All(Draw, 1, 2, 3);

        // Nobody is done in time.
        for (var i = 1; i < 4; i++)
            Scribble(i);
        players.Until(() => Enumerable.Range(1, 3).All(i => Sees(i, "The album is ready. Gather round")), 80);

        var host = Enumerable.Range(1, 3).Single(i => Sees(i, "Open album"));
        Tap(host, "Open album");
        for (var chain = 1; chain < 4; chain++)
        {
            players.Until(() => Sees(host, "Next chain"), 60);
            Tap(host, "Next chain");
        }
        players.Until(() => Enumerable.Range(1, 3).All(i => Sees(i, Again)), 60);
        players.Run(1);
        Assert.Contains("P0", players[1].Texts()); // the one who left is still in the album
        Assert.All((int[])[2, 3], i => Assert.Equal(players[1].Texts(), players[i].Texts()));

        // Who comes back now sees the page that the others look at.
        var other = host == 1 ? 2 : 1;
        players.Stop(other);
        players.Start(other);
        Tap(other, "Join");
        players.Until(() => Sees(other, Again) && Strokes(other) > 0);

        Tap(host, "Share chain");
        players.Until(() => Pictures(host) == 1);
        using (var picture = SKBitmap.Decode(Directory.GetFiles(players[host].Platform.Albums.Pictures, "*.jpg")[0]))
        {
            Assert.Equal(750, picture.Width);
            // Its ground reaches into every corner.
            Assert.InRange(picture.GetPixel(749, picture.Height - 1).Red, picture.GetPixel(740, picture.Height - 9).Red - 12, 255);
        }

        players[host].Tap("Share all");
        players.Run(1, frame: .1); // a slow machine
        players.Until(() => Pictures(host) == 1 + 4 && Sees(host, "Share all"));
        // On each the last drawing's paper is there.
        Assert.All(Directory.GetFiles(players[host].Platform.Albums.Pictures, "*.jpg"), file =>
        {
            using var picture = SKBitmap.Decode(file);
            Assert.InRange(picture.GetPixel(60, picture.Height - 60).Green, 250, 255);
        });

        // The host goes back first; the others look on for as long as they like.
        Tap(host, Again);
        players.Until(() => Sees(host, IsReady));
        Assert.True(Sees(other, Again));
        players.Network.Kill(); // nor do they need the server
        players.Run(60, frame: .05);
        HashSet<string> begun = [];
        for (var chain = 1; chain <= 4; chain++)
        {
            Tap(other, $"chain_{chain}");
            players.Until(() => players[other].Texts().Any(text =>
                text.StartsWith("Text ", StringComparison.Ordinal) && begun.Add(text)));
        }

        // What is being saved is finished all the same.
        players[other].Tap("Share all");
        players[other].Tap(Again);
        players.KillServer(0);
        Tap(other, "Join");
        Tap(other, Ready);
        players.Until(() => Sees(other, IsReady) && Sees(other, "Players: 3"));
        players.Until(() => Pictures(other) == 4);
    }

    [Fact]
    public void Who_leaves_before_the_start_costs_nobody_a_page_and_sees_the_album()
    {
        var code = Gather();
        players.Run(1);
        players[1].Press(Key.Escape);
        Tap(1, "Leave");
        All("Players: 3", 0);
        Tap(0, "Start");
        All("Write something for a friend to draw", 0, 2, 3);

        Tap(1, "Drawing games");
        Tap(1, "Telephone");
        Tap(1, "Join a room");
        players[1].Type(code);
        players[1].Press(Key.Enter);
        All("You sit this game out. You play in the next one.", 1);

        int[] crew = [0, 2, 3];
        foreach (var i in crew)
            Write(i, $"Text {i}");
        All(Draw, crew);
        Assert.All(crew, i => Assert.Contains(players[i].Texts(), text => text.StartsWith("Text ", StringComparison.Ordinal)));

        foreach (var i in crew)
        {
            Scribble(i);
            Tap(i, Done);
        }

        All(Describe, crew);
        players.Until(() => crew.All(i => Strokes(i) > 0));
        foreach (var i in crew)
            Write(i, "A map");
        All("The album is ready. Gather round", 0, 1, 2, 3);

        Tap(0, "Open album");
        for (var chain = 1; chain < 3; chain++)
        {
            players.Until(() => Sees(0, "Next chain"), 60);
            Tap(0, "Next chain");
        }
        players.Until(() => Enumerable.Range(0, 4).All(i => Sees(i, Again)), 60);
    }

    [Fact]
    public void Keys_are_for_the_voice_panel_while_the_game_goes_on_below_it()
    {
        Gather();
        players.Do(1, () => user.remote_menu.Open());
        Tap(0, "Start");
        All("Write something for a friend to draw", 0, 2, 3);
        players.Run(2);

        players[1].Type("Hidden");
        players[1].Press(Key.Enter);
        players.Run(1);
        Assert.False(Ask(1, room => room.selfPlayerAction.confirmed));
        CloseVoice();
        Write(1, "A cat");
        players.Until(() => Ask(1, room => room.selfPlayerAction is { confirmed: true, target: "A cat" }));

        foreach (var i in (int[])[0, 2, 3])
            Write(i, $"Text {i}");
        All(Draw, 0, 1, 2, 3);
        Scribble(1);
        players.Do(1, () => user.remote_menu.Open());
        players.Run(1);
        players[1].Press(Key.Z, control: true);
        CloseVoice();
        Assert.Equal(1, Strokes(1));

        void CloseVoice()
        {
            players[1].Press(Key.Escape);
            players.Run(1);
            Assert.True(Sees(1, Done) && !Sees(1, "Leave this room?"));
        }
    }

    /// <summary>
    /// The last text of the first turn is handed in a few frames before the host's app dies,
    /// or the room server, or both.
    /// </summary>
    [Theory]
    [InlineData(1, true, false)]
    [InlineData(2, true, true)]
    [InlineData(0, false, true)]
    [InlineData(20, false, true)]
    public void What_was_handed_in_reaches_the_next_player_whatever_dies(int frames, bool hostDies, bool serverDies)
    {
        players.KeepRooms();
        Meet();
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
            players.KillServer(1);

        int[] there = hostDies ? [1, 2, 3] : [0, 1, 2, 3];
        players.Until(() => there.All(i => Sees(i, Draw)), 30);
        Assert.Contains(there, i => Sees(i, "The host's"));
    }

    void Meet()
    {
        Gather();
        Tap(0, "Start");
        All("Write something for a friend to draw", 0, 1, 2, 3);
        players.Run(1);
    }

    /// <summary>Leads everybody to the settings; returns the room's code.</summary>
    string Gather()
    {
        var code = Host(0);
        for (var i = 1; i < 4; i++)
            Join(i, code);
        All("Players: 4", 0, 1, 2, 3);
        for (var i = 0; i < 4; i++)
            Tap(i, Ready);
        Tap(0, Next);
        players.Until(() => Sees(0, "Start"));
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

    int Strokes(int player) => Sheet(player)?.Drawing.steps.Select(step => step.stroke).Append(0).Max() ?? 0;

    int Pictures(int player)
    {
        var folder = players[player].Platform.Albums.Pictures;
        return Directory.Exists(folder) ? Directory.GetFiles(folder, "*.jpg").Length : 0;
    }

    void All(string text, params int[] who) => players.Until(() => who.All(i => Sees(i, text)));
}
