using System.Globalization;
using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>The narrator as the friends round a table hear it, where each device plays its own music.</summary>
public sealed class WerewolfNarratorTests
{
    static readonly string? OutputFolder = Environment.GetEnvironmentVariable("FROLIX_SOUND") is { Length: > 0 } folder
        ? Directory.CreateDirectory(folder).FullName
        : null;

    /// <summary>A night; with FROLIX_SOUND whole games with all roles that are called, in each voice, written to that folder.</summary>
    [Fact]
    public void The_narrator_is_louder_than_the_music_in_every_sentence()
    {
        foreach (var voice in OutputFolder == null ? (string[])["hk"] : ["hk", "tw", "intl"])
        {
            using var sound = new TableSound(OutputFolder == null ? null : Path.Combine(OutputFolder, $"werewolf-{voice}.wav"));
            using var village = new Village(OutputFolder == null ? 5 : 12, voice, sound);
            if (OutputFolder == null)
                village.PlayUntil("day_start");
            else
                village.PlayUntil("win", "-knight", "-hunter", "guardian", "elder", "gravekeeper", "cupid", "-wolf", "-wolf", "wolf_lady", "gargoyle", "-peasant", "-peasant");

            var report = string.Join("\n", village.Sentences.Select(sentence => string.Create(
                CultureInfo.InvariantCulture,
                $"{sentence.From,7:N1} {sentence.Clip,-28} voice {sentence.Voice,5:N1} dB, music {sentence.Music,5:N1} dB")));
            if (OutputFolder != null)
                File.WriteAllText(Path.Combine(OutputFolder, $"werewolf-{voice}.txt"), report);

            Assert.Empty(village.OtherSounds);
            string[] turns = OutputFolder == null
                ? ["wolf", "witch", "oracle"]
                : ["cupid", "cupid_confirm", "gargoyle", "wolf", "wolf_lady", "witch", "oracle", "guardian", "gravekeeper", "elder"];
            Assert.Empty(turns.Select(turn => $"night_{turn}_open").Except(village.HeardClips));
            // The pauses between the words count too.
            Assert.True(village.Sentences.TrueForAll(sentence => sentence.Voice > sentence.Music + 8), report);
        }
    }

    /// <param name="From">Seconds.</param>
    /// <param name="Voice">In decibels, like the music of all devices together.</param>
    sealed record Sentence(string Clip, double From, double Voice, double Music);

    sealed class Village(int count, string region, TableSound table) : WerewolfFriends(count, region, table)
    {
        /// <summary>Seconds below which a sentence that was broken off says nothing.</summary>
        const double MinTime = .7;

        readonly string voice = region;
        readonly TableSound sound = table;
        string? currentClip;
        int steps;
        double startedAt;

        /// <summary>Seconds and powers: at the last look, and what was measured of this clip.</summary>
        (double Time, double Narrator, double Others) lastMeasurement, sum;

        public List<Sentence> Sentences { get; } = [];

        public HashSet<string> HeardClips { get; } = [];

        /// <summary>What was heard at night besides the narrator and the music.</summary>
        public List<string> OtherSounds { get; } = [];

        /// <param name="ending">A part of the last clip's name.</param>
        public void PlayUntil(string ending, params string[] roles)
        {
            Gather();
            // The friends' time runs so fast that what is decoded beside it would be heard much later.
            Preload(0, Directory.GetFiles(Path.Combine(Assets.Folder, "sound/narration", voice)));
            foreach (var player in ActivePlayers)
            {
                Preload(player, Directory.GetFiles(Path.Combine(Assets.Folder, "sound"))
                    .Where(file => !Path.GetFileName(file).StartsWith("bgm", StringComparison.Ordinal)));
            }

            Begin(0, roles);
            PlayUntil(() =>
            {
                foreach (var player in ActivePlayers)
                    ActAndCheckSounds(player);
                for (var i = 0; i < 5; i++)
                {
                    players.Run(.1, frameTime: .1);
                    // The first step also holds the time that their hands took, in which the others' devices stood still.
                    MeasureStep(isComplete: i > 0);
                }
                return Sentences.Exists(sentence => sentence.Clip.Contains(ending));
            });
        }

        void Preload(int player, IEnumerable<string> files) =>
            players.Do(player, () => Platform.Current.Mixer.Preload(files.Select(Platform.Current.Mixer.Clip)).Wait());

        void ActAndCheckSounds(int player)
        {
            var wasNight = IsNight(player);
            // By day everybody may touch something while the narrator speaks; that is no music.
            if (player > 0)
                players.Do(player, () => user.data.se = wasNight ? 1 : 0);
            Act(player);
            if (wasNight && IsNight(player))
            {
                OtherSounds.AddRange(players[player].PlayingSounds()
                    .Where(name => name != "night_wolf_howl" && !name.StartsWith("bgm", StringComparison.Ordinal) && !IsSentence(name))
                    .Select(name => $"{sound.Length:N1} {player} {name}"));
            }
        }

        void MeasureStep(bool isComplete)
        {
            var now = (Time: sound.Length, Narrator: sound.Power(0), Others: Enumerable.Range(1, Count - 1).Sum(sound.Power));
            var next = players[0].PlayingSounds().FirstOrDefault(IsSentence);
            if (next != currentClip)
            {
                if (currentClip != null && sum.Time > MinTime)
                    Sentences.Add(Measure(currentClip));
                currentClip = next;
                steps = 0;
                startedAt = now.Time;
                sum = default;
                if (next != null)
                    HeardClips.Add(next);
            }
            // By then it is not only due but heard.
            else if (currentClip != null && ++steps > 4 && isComplete)
                sum = (sum.Time + now.Time - lastMeasurement.Time, sum.Narrator + now.Narrator - lastMeasurement.Narrator, sum.Others + now.Others - lastMeasurement.Others);
            lastMeasurement = now;
        }

        /// <summary>The teller's own music is like that of the others, who have theirs a little lower.</summary>
        Sentence Measure(string name)
        {
            var ownMusic = sum.Others / (Count - 1) / (.78 * .78);
            return new(name, startedAt, Decibels(sum.Narrator - ownMusic), Decibels(sum.Others + ownMusic));

            double Decibels(double power) => 10 * Math.Log10(Math.Max(1e-9, power / (sum.Time * 2 * Mixer.Rate)));
        }

        static bool IsSentence(string name) =>
            name != "night_wolf_howl" && File.Exists(Path.Combine(Assets.Folder, $"sound/narration/hk/{name}.ogg"));
    }
}
