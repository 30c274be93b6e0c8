using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>The host chooses the settings on three pages, and the other players see them.</summary>
public sealed class WerewolfSettingTests() : OnlinePlay(3, "Wolf_Main/full")
{
    const string Roles = "Who lives in the village?", Rules = "House rules", Clocks = "The last details";

    [Fact]
    public void Only_the_host_changes_the_settings_and_all_players_see_the_same_page()
    {
        using (players[0].Platform.Enter())
            Preferences.SetInt("wolf_settings_speak_time", 45_000);
        var code = HostRoom(0);
        Join(1, code);
        Join(2, code);
        for (var player = 0; player < 3; player++)
            Tap(player, Ready);

        // A player who is disconnected at this moment still counts for the number of roles.
        players.WaitUntil(() => Sees(0, "Everyone is ready. Go ahead"));
        players.Run(1);
        Disconnect(2, code);
        players[0].Tap(Next);
        WaitForAll(Roles);
        // The other players can't change the roles.
        Assert.False(players[1].Find("guardian")!.Touchable);

        Tap(0, "guardian");
        Tap(0, Next);
        players.Run(1);
        Assert.True(Sees(0, "Roles chosen: 4 of 3"));
        Tap(0, "oracle");
        Tap(0, Next);
        WaitForAll(Rules);
        players.WaitUntil(() => Sees(2, "The guardian can't guard the same player twice in a row"));
        // A tap on the sentence does the same as the switch beside it.
        Tap(0, "The guardian can guard the same player twice in a row");
        players.WaitUntil(() => Sees(2, "The guardian can guard the same player twice in a row"));

        Tap(0, Next);
        WaitForAll(Clocks);
        // The saved time isn't one of the options any more, so the default one is used.
        players.WaitUntil(() => Sees(1, "30 s"));
        GoBack(0);
        WaitForAll(Rules);
        GoBack(0);
        WaitForAll(Roles);

        Tap(0, Next);
        WaitForAll(Rules);
        Tap(0, Next);
        WaitForAll(Clocks);
        GoBack(1);
        Tap(1, "common_btn_leave");
        players.WaitUntil(() => Sees(1, "What shall we play?"));

        // There is one role too many. The host reads why the game can't start.
        Tap(0, "RoomSetting_btn_start");
        players.WaitUntil(() => Sees(0, "There are 3 roles for 2 players. Choose the roles again") && Sees(0, Roles) && Sees(2, Roles));

        // In the lobby, only the remaining players count.
        GoBack(0);
        Tap(0, "RoomSetting_btn_lobby");
        players.WaitUntil(() => Sees(0, "Players: 2") && Sees(2, "Players: 2"));
    }

    void GoBack(int player)
    {
        players.Run(.6);
        players[player].Press(Key.Escape);
    }

    void WaitForAll(string title) => players.WaitUntil(() => Enumerable.Range(0, 3).All(player => Sees(player, title)));
}
