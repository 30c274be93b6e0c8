using System.Globalization;
using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>The narrator as the friends round a table hear it, where each device plays its own music.</summary>
public sealed class WerewolfNarratorTests
{
    static readonly string? Folder = Environment.GetEnvironmentVariable("FROLIX_SOUND") is { Length: > 0 } folder
        ? Directory.CreateDirectory(folder).FullName
        : null;

    /// <summary>A night; with FROLIX_SOUND whole games with all roles that are called, in each voice, written to that folder.</summary>
    [Fact]
    public void Every_sentence_stands_out_from_the_music()
    {
        foreach (var voice in Folder == null ? (string[])["hk"] : ["hk", "tw", "intl"])
        {
            using var sound = new TableSound(Folder == null ? null : Path.Combine(Folder, $"werewolf-{voice}.wav"));
            using var village = new Village(Folder == null ? 5 : 12, voice, sound);
            if (Folder == null)
                village.PlayUntil("day_start");
            else
                village.PlayUntil("win", "-knight", "-hunter", "guardian", "elder", "gravekeeper", "cupid", "-wolf", "-wolf", "wolf_lady", "gargoyle", "-peasant", "-peasant");

            var report = string.Join("\n", village.Told.Select(told => string.Create(
                CultureInfo.InvariantCulture,
                $"{told.From,7:N1} {told.Clip,-28} voice {told.Voice,5:N1} dB, music {told.Music,5:N1} dB")));
            if (Folder != null)
                File.WriteAllText(Path.Combine(Folder, $"werewolf-{voice}.txt"), report);

            Assert.Empty(village.Clicks);
            string[] turns = Folder == null
                ? ["wolf", "witch", "oracle"]
                : ["cupid", "cupid_confirm", "gargoyle", "wolf", "wolf_lady", "witch", "oracle", "guardian", "gravekeeper", "elder"];
            Assert.Empty(turns.Select(turn => $"night_{turn}_open").Except(village.Heard));
            // The pauses between the words count too.
            Assert.True(village.Told.TrueForAll(told => told.Voice > told.Music + 8), report);
        }
    }

    /// <param name="From">Seconds.</param>
    /// <param name="Voice">In decibels, like the music of all devices together.</param>
    sealed record Sentence(string Clip, double From, double Voice, double Music);

    sealed class Village(int count, string region, TableSound table) : WerewolfFriends(count, region, table)
    {
        /// <summary>Seconds below which a sentence that was broken off says nothing.</summary>
        const double Least = .7;

        readonly string voice = region;
        readonly TableSound sound = table;
        string? clip;
        int steps;
        double from;

        /// <summary>Seconds and powers: at the last look, and what was measured of this clip.</summary>
        (double Time, double Teller, double Others) last, sum;

        public List<Sentence> Told { get; } = [];

        public HashSet<string> Heard { get; } = [];

        /// <summary>What was heard at night besides the narrator and the music.</summary>
        public List<string> Clicks { get; } = [];

        /// <param name="ending">A part of the last clip's name.</param>
        public void PlayUntil(string ending, params string[] roles)
        {
            Gather();
            // The friends' time runs so fast that what is decoded beside it would be heard much later.
            Load(0, Directory.GetFiles(Path.Combine(Assets.Folder, "sound/narration", voice)));
            foreach (var player in Present)
            {
                Load(player, Directory.GetFiles(Path.Combine(Assets.Folder, "sound"))
                    .Where(file => !Path.GetFileName(file).StartsWith("bgm", StringComparison.Ordinal)));
            }

            Begin(0, roles);
            PlayUntil(() =>
            {
                foreach (var player in Present)
                    Touch(player);
                for (var i = 0; i < 5; i++)
                {
                    players.Run(.1, frame: .1);
                    // The first step also holds the time that their hands took, in which the others' devices stood still.
                    Listen(isEven: i > 0);
                }
                return Told.Exists(told => told.Clip.Contains(ending));
            });
        }

        void Load(int player, IEnumerable<string> files) =>
            players.Do(player, () => Platform.Current.Mixer.Preload(files.Select(Platform.Current.Mixer.Clip)).Wait());

        void Touch(int player)
        {
            var wasNight = IsNight(player);
            // By day everybody may touch something while the narrator speaks; that is no music.
            if (player > 0)
                players.Do(player, () => user.data.se = wasNight ? 1 : 0);
            Act(player);
            if (wasNight && IsNight(player))
            {
                Clicks.AddRange(players[player].Sounds()
                    .Where(name => name != "night_wolf_howl" && !name.StartsWith("bgm", StringComparison.Ordinal) && !IsSentence(name))
                    .Select(name => $"{sound.Length:N1} {player} {name}"));
            }
        }

        void Listen(bool isEven)
        {
            var now = (Time: sound.Length, Teller: sound.Power(0), Others: Enumerable.Range(1, Count - 1).Sum(sound.Power));
            var next = players[0].Sounds().FirstOrDefault(IsSentence);
            if (next != clip)
            {
                if (clip != null && sum.Time > Least)
                    Told.Add(Measure(clip));
                clip = next;
                steps = 0;
                from = now.Time;
                sum = default;
                if (next != null)
                    Heard.Add(next);
            }
            // By then it is not only due but heard.
            else if (clip != null && ++steps > 4 && isEven)
                sum = (sum.Time + now.Time - last.Time, sum.Teller + now.Teller - last.Teller, sum.Others + now.Others - last.Others);
            last = now;
        }

        /// <summary>The teller's own music is like that of the others, who have theirs a little lower.</summary>
        Sentence Measure(string name)
        {
            var own = sum.Others / (Count - 1) / (.78 * .78);
            return new(name, from, Decibels(sum.Teller - own), Decibels(sum.Others + own));

            double Decibels(double power) => 10 * Math.Log10(Math.Max(1e-9, power / (sum.Time * 2 * Mixer.Rate)));
        }

        static bool IsSentence(string name) =>
            name != "night_wolf_howl" && File.Exists(Path.Combine(Assets.Folder, $"sound/narration/hk/{name}.ogg"));
    }
}
