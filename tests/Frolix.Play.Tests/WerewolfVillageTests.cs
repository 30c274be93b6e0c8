using System.Security.Cryptography;
using Frolix.Engine;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Play.Tests;

/// <summary>Whole games of werewolf by what the players see and touch, while machines die and come back and friends go home.</summary>
public sealed class WerewolfVillageTests
{
    [Fact]
    public void Eighteen_friends_play_until_four_are_left()
    {
        using var village = new Village(18);
        village.Begin("-witch", "wolf_king", "-knight", "white_wolf", "-hunter", "wolf_lady", "-guardian", "gargoyle");
        Assert.True(village.PlayUntil("end"));

        village.PlayAgainWith(12);
        village.Begin("-wolf", "wolf_lady");
        Assert.True(village.PlayUntil("end"));

        village.PlayAgainWith(9);
        village.Begin("-wolf", "-wolf", "-wolf", "wolf_king", "-peasant", "-peasant", "-peasant", "hunter", "guardian", "elder", "cupid", "gravekeeper");
        // The host dies at night, and the next one in a vote. Some games end with it.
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
        var first = village.Kill();
        village.PlayUntil("day");
        village.Return(first);

        var goesOn = false;
        if (village.PlayUntil("vote"))
        {
            var second = village.Kill();
            goesOn = village.PlayUntil("night_cupid");
            village.Return(second);
            // A third is away for a moment only.
            village.DropLast();
        }
        village.PlayUntil("end");
        return goesOn;
    }

    sealed class Village : WerewolfFriends
    {
        const string Eyes = "Eyes closed. No peeking";

        readonly string code;

        /// <summary>When the night turns began that have been looked at.</summary>
        readonly HashSet<long> watched = [];

        public Village(int count) : base(count) => code = Gather();

        int Leader => Present.FirstOrDefault(player => Ask(player, room => room.isHost), Present.First());

        /// <summary>What the game is at; empty between two states.</summary>
        string Phase => Ask(Leader, room =>
            room.roomStatus.status == Wolf.StatusID.wolf_end ? "end"
            : room.roomStatus.state_ended ? ""
            : room.roomStatus.state == Wolf.StateID.day && room.roomStatus.pid == -1 ? "vote"
            : $"{room.roomStatus.state}");

        public void Begin(params string[] roles) => Begin(Leader, roles);

        /// <summary>Back to the lobby, from where the others go home.</summary>
        public void PlayAgainWith(int count)
        {
            if (Sees(Leader, "Play again"))
                Tap(Leader, "Play again");
            players.Until(() => Present.All(player => Sees(player, player == Leader ? "Not yet" : Ready)));
            players.Run(.6);

            foreach (var player in Present.Where(player => player != Leader).Reverse().Take(Present.Count() - count).ToArray())
            {
                players[player].Press(Key.Escape);
                Tap(player, "Leave");
                players.Stop(player);
            }
        }

        /// <summary>False when the game ends before.</summary>
        public bool PlayUntil(string phase)
        {
            var now = "";
            PlayUntil(() =>
            {
                AssertNobodyLearnsAnything();
                AssertAllHoldTheSameNotes();
                now = Phase;
                return now == phase || now == "end";
            });
            if (phase != "end")
                return now == phase;

            // Whoever comes back later finds the lobby.
            PlayUntil(() => Present.All(player => Sees(player, "Play again") || Sees(player, Ready)));
            // The winners take their bow.
            players.Run(8, frame: .05);
            Assert.Single(Present
                .Select(player => Ask(player, room => $"{room.roomStatus.state} {string.Join(',', room.roomStatus.dead_sequence)}"))
                .Distinct());
            var ends = Present.Where(player => Sees(player, "Play again")).ToArray();
            Assert.True(
                ends.Select(player => Sees(player, "The good side wins")).Distinct().Count() == 1,
                string.Join("\n", ends.Select(player => string.Join(" | ", players[player].Texts()))));
            return true;
        }

        /// <summary>The host's machine stops, and somebody else's must go on.</summary>
        public int Kill()
        {
            var host = Leader;
            players.Network.Break(code, Uid(host));
            players.Stop(host);
            players.Until(() => Present.Any(player => Ask(player, room => room.isHost)));
            return host;
        }

        public void Return(int player) => players.Start(player);

        public void DropLast() => Cut(Present.Last(), code);

        /// <summary>All who have no part in a turn see and hear the same.</summary>
        void AssertNobodyLearnsAnything()
        {
            var (state, start, passed) = Ask(Leader, room => ($"{room.roomStatus.state}", room.roomStatus.state_start, room.TimeElasped));
            if (!state.StartsWith("night_", StringComparison.Ordinal) || state is "night_start" or "night_end" or "night_cupid_confirm")
                return;
            if (passed < 2500 || !watched.Add(start))
                return;

            var asleep = Present.Where(IsAsleep).ToArray();
            Assert.All(asleep, player => Assert.True(Sees(player, Eyes), $"{state}: {string.Join(" | ", players[player].Texts())}"));

            var tried = Ask(Leader, room => room.roomStatus.main_host);
            var teller = Present.FirstOrDefault(player => Uid(player) == tried && !Ask(Leader, room => room.IsAbsent(tried)), Leader);
            var seen = asleep.Select(player =>
            {
                using var picture = players[player].Picture();
                using var pixels = picture.PeekPixels();
                var sounds = players[player].Sounds()
                    .Where(sound => !sound.StartsWith("bgm", StringComparison.Ordinal))
                    .Where(sound => player != teller || !sound.StartsWith("night_", StringComparison.Ordinal));
                return $"{Convert.ToHexString(SHA256.HashData(pixels.GetPixelSpan()))} {string.Join(' ', sounds)}";
            }).ToArray();
            Assert.True(seen.Distinct().Count() <= 1, $"{state}: {string.Join("\n", seen)}");

            bool IsAsleep(int player)
            {
                // Whoever comes back is still at the title, or told so.
                if (Sees(player, "Profile") || Sees(player, "Taking you back to your room"))
                    return false;
                return Ask(player, room =>
                    !room.HasLeft() && !room.selfPlayerInfo.is_dead && !Wakes(state, $"{room.selfPlayerInfo.job}"));
            }
        }

        void AssertAllHoldTheSameNotes()
        {
            if (Notes().Length < 2)
                return;
            // Somebody's may be a moment behind, no more.
            players.Run(.3, frame: .1);
            Assert.True(Notes().Length < 2, string.Join("\n", Notes()));
        }

        string[] Notes() =>
        [
            .. Present
                .Where(player => players.Ask(player, () => user.menu.currentViewEnum == UIView.Wolf_Playing && !user.room.HasLeft()))
                .Select(player => players.Ask(player, () =>
                    string.Join(' ', user.wolf_note.phrases.Select(sentence => sentence.id).Order())))
                .Distinct(),
        ];

        static bool Wakes(string state, string job) =>
            state == "night_wolf" ? job is "wolf" or "wolf_king" or "white_wolf" or "wolf_lady" : state == $"night_{job}";
    }
}
