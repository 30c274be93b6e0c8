using System.Security.Cryptography;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Play.Tests;

/// <summary>Whole werewolf games, while computers stop and return and players leave.</summary>
public sealed class WerewolfVillageTests
{
    [Fact]
    public void Werewolf_works_with_eighteen_to_four_friends()
    {
        using var village = new Village(18);
        village.Begin("-witch", "wolf_king", "-knight", "white_wolf", "-hunter", "wolf_lady", "-guardian", "gargoyle");
        Assert.True(village.PlayUntil("end"));

        village.PlayAgainWith(12);
        village.Begin("-wolf", "wolf_lady");
        Assert.True(village.PlayUntil("end"));

        village.PlayAgainWith(9);
        village.Begin(
            "-wolf", "-wolf", "-wolf", "wolf_king", "-peasant", "-peasant", "-peasant",
            "hunter", "guardian", "elder", "cupid", "gravekeeper");
        // The host's computer stops at night, and the next host's in a vote. Some games end before that.
        while (!LoseTwoHosts(village))
        {
            village.PlayAgainWith(9);
            village.Begin();
        }

        village.PlayAgainWith(4);
        village.Begin();
        Assert.True(village.PlayUntil("end"));
    }

    static bool LoseTwoHosts(Village village)
    {
        village.PlayUntil("night_wolf");
        var first = village.StopHost();
        village.PlayUntil("day");
        village.RestartApp(first);

        var hasNextNight = false;
        if (village.PlayUntil("vote"))
        {
            var second = village.StopHost();
            hasNextNight = village.PlayUntil("night_wolf");
            village.RestartApp(second);
            // A third player is disconnected for a moment.
            village.DisconnectLast();
        }
        village.PlayUntil("end");
        return hasNextNight;
    }

    sealed class Village : WerewolfFriends
    {
        const string EyesClosedText = "Eyes closed. No peeking";

        readonly string code;

        /// <summary>The start times of the night turns that were already checked.</summary>
        readonly HashSet<long> checkedTurns = [];

        public Village(int count) : base(count) => code = Gather();

        int CurrentHost => ActivePlayers.FirstOrDefault(player => Ask(player, room => room.isHost), ActivePlayers.First());

        /// <summary>
        /// "end" after the game, "vote" during a vote, and otherwise the name of the state. Empty between two states.
        /// </summary>
        string Phase => Ask(CurrentHost, room =>
            room.roomStatus.status == Wolf.StatusID.wolf_end ? "end"
            : room.roomStatus.state_ended ? ""
            : room.roomStatus.state == Wolf.StateID.day && room.roomStatus.pid == -1 ? "vote"
            : $"{room.roomStatus.state}");

        public void Begin(params string[] roles) => Begin(CurrentHost, roles);

        /// <summary>Returns to the lobby. Then players leave until this many are left.</summary>
        public void PlayAgainWith(int count)
        {
            if (Sees(CurrentHost, "Play again"))
                Tap(CurrentHost, "common_btn_again");
            players.WaitUntil(() => ActivePlayers.All(player => Sees(player, player == CurrentHost ? "Not yet" : Ready)));
            players.Run(.6);

            foreach (var player in ActivePlayers
                .Where(player => player != CurrentHost)
                .Reverse()
                .Take(ActivePlayers.Count() - count)
                .ToArray())
            {
                LeaveLobby(player);
                players.Stop(player);
            }
        }

        /// <summary>Returns false if the game ends first.</summary>
        public bool PlayUntil(string phase)
        {
            var currentPhase = "";
            PlayUntil(() =>
            {
                AssertSleepersNoticeNothing();
                AssertAllHaveTheSameNotes();
                currentPhase = Phase;
                return currentPhase == phase || currentPhase == "end";
            });
            if (phase != "end")
                return currentPhase == phase;

            // Players who return later are already in the lobby.
            PlayUntil(() => ActivePlayers.All(player => Sees(player, "Play again") || Sees(player, Ready)));
            // Waits for the animation of the winners.
            players.Run(8, frameTime: .05);
            Assert.Single(ActivePlayers
                .Select(player => Ask(player, room => $"{room.roomStatus.state} {string.Join(',', room.roomStatus.dead_sequence)}"))
                .Distinct());
            var playersAtEnding = ActivePlayers.Where(player => Sees(player, "Play again")).ToArray();
            Assert.True(
                playersAtEnding.Select(player => Sees(player, "The good side wins")).Distinct().Count() == 1,
                string.Join("\n", playersAtEnding.Select(player => string.Join(" | ", players[player].Texts()))));
            return true;
        }

        /// <summary>Stops the host's computer, and waits for a new host.</summary>
        public int StopHost()
        {
            var host = CurrentHost;
            players.Network.Break(code, Uid(host));
            players.Stop(host);
            players.WaitUntil(() => ActivePlayers.Any(player => Ask(player, room => room.isHost)));
            return host;
        }

        public void RestartApp(int player) => players.Start(player);

        public void DisconnectLast() => Disconnect(ActivePlayers.Last(), code);

        /// <summary>Checks that all players without a part in this turn see and hear the same.</summary>
        void AssertSleepersNoticeNothing()
        {
            var (state, start, elapsed) = Ask(CurrentHost, room =>
                ($"{room.roomStatus.state}", room.roomStatus.state_start, room.TimeElasped));
            if (!state.StartsWith("night_", StringComparison.Ordinal) || state is "night_start" or "night_end" or "night_cupid_confirm")
                return;
            if (elapsed < 2500 || !checkedTurns.Add(start))
                return;

            var asleep = ActivePlayers.Where(IsAsleep).ToArray();
            Assert.All(asleep, player =>
                Assert.True(Sees(player, EyesClosedText), $"{state}: {string.Join(" | ", players[player].Texts())}"));

            var testedHost = Ask(CurrentHost, room => room.roomStatus.main_host);
            var narrator = ActivePlayers.FirstOrDefault(
                player => Uid(player) == testedHost && !Ask(CurrentHost, room => room.IsAbsent(testedHost)),
                CurrentHost);
            var seen = asleep.Select(player =>
            {
                using var picture = players[player].Picture();
                using var pixels = picture.PeekPixels();
                var sounds = players[player].PlayingSounds()
                    .Where(sound => !sound.StartsWith("bgm", StringComparison.Ordinal))
                    .Where(sound => player != narrator || !sound.StartsWith("night_", StringComparison.Ordinal));
                return $"{Convert.ToHexString(SHA256.HashData(pixels.GetPixelSpan()))} {string.Join(' ', sounds)}";
            }).ToArray();
            Assert.True(seen.Distinct().Count() <= 1, $"{state}: {string.Join("\n", seen)}");

            bool IsAsleep(int player)
            {
                // A player who is returning still sees the title screen, the question or a message.
                if (Sees(player, "Profile") || Sees(player, "Not now") || Sees(player, "Taking you back to your room"))
                    return false;
                return Ask(player, room =>
                    !room.HasLeft() && !room.selfPlayerInfo.is_dead && !HasTurn(state, $"{room.selfPlayerInfo.job}"));
            }
        }

        void AssertAllHaveTheSameNotes()
        {
            if (Notes().Length < 2)
                return;
            // One device may be a moment late.
            players.Run(.3, frameTime: .1);
            Assert.True(Notes().Length < 2, string.Join("\n", Notes()));
        }

        string[] Notes() =>
        [
            .. ActivePlayers
                .Where(player => players.Ask(player, () => user.menu.currentViewEnum == UIView.Wolf_Playing && !user.room.HasLeft()))
                .Select(player => players.Ask(player, () =>
                    string.Join(' ', user.wolf_note.phrases.Select(sentence => sentence.id).Order())))
                .Distinct(),
        ];

        static bool HasTurn(string state, string job) =>
            state == "night_wolf" ? job is "wolf" or "wolf_king" or "white_wolf" or "wolf_lady" : state == $"night_{job}";
    }
}
