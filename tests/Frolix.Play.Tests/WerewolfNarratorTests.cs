using System.Globalization;
using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>The volume of the narrator around a table where each device plays music.</summary>
public sealed class WerewolfNarratorTests
{
    static readonly string? OutputFolder = Environment.GetEnvironmentVariable("FROLIX_SOUND") is { Length: > 0 } folder
        ? Directory.CreateDirectory(folder).FullName
        : null;

    /// <summary>
    /// Plays one night. If the variable FROLIX_SOUND names a folder,
    /// plays whole games in all voices and writes their sound to that folder.
    /// </summary>
    [Fact]
    public void The_narrator_is_louder_than_the_music_in_every_sentence()
    {
        foreach (var voice in OutputFolder == null ? (string[])["hk"] : ["hk", "tw", "intl"])
        {
            using var sound = new TableSound(OutputFolder == null ? null : Path.Combine(OutputFolder, $"werewolf-{voice}.wav"));
            using var village = new Village(OutputFolder == null ? 5 : 12, voice, sound);
            if (OutputFolder == null)
            {
                village.PlayUntil("day_start");
            }
            else
            {
                village.PlayUntil(
                    "win", "-knight", "-hunter", "guardian", "elder", "gravekeeper", "cupid",
                    "-wolf", "-wolf", "wolf_lady", "gargoyle", "-peasant", "-peasant");
            }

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
            // The volume includes the pauses between the words.
            Assert.True(village.Sentences.TrueForAll(sentence => sentence.Voice > sentence.Music + 8), report);
        }
    }

    /// <param name="From">Seconds since the beginning.</param>
    /// <param name="Voice">Decibels, like the music of all devices together.</param>
    sealed record Sentence(string Clip, double From, double Voice, double Music);

    sealed class Village(int count, string region, TableSound table) : WerewolfFriends(count, region, table)
    {
        /// <summary>Shorter parts of an interrupted sentence aren't measured.</summary>
        const double MinTime = .7;

        readonly string voice = region;
        readonly TableSound sound = table;
        string? currentClip;
        int steps;
        double startedAt;

        /// <summary>
        /// Seconds and the power of the narrator's device and of the others:
        /// at the last measurement, and the sum for this sentence.
        /// </summary>
        (double Time, double Narrator, double Others) lastMeasurement, sum;

        public List<Sentence> Sentences { get; } = [];

        public HashSet<string> HeardClips { get; } = [];

        /// <summary>Sounds at night, except the narrator and the music.</summary>
        public List<string> OtherSounds { get; } = [];

        /// <param name="ending">A part of the name of the last sentence's clip.</param>
        public void PlayUntil(string ending, params string[] roles)
        {
            Gather();
            // The test clock is much faster than real time. A clip that is decoded in the background would start too late.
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
                    // The first step includes the time of the taps.
                    // The other apps stand still meanwhile, so their volumes may be outdated.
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
            // By day, other players may hear clicks, which aren't music.
            if (player > 0)
                players.Do(player, () => user.data.se = wasNight ? 1 : 0);
            Act(player);
            if (wasNight && IsNight(player))
            {
                OtherSounds.AddRange(players[player].PlayingSounds()
                    .Where(name =>
                        name != "night_wolf_howl"
                        && !name.StartsWith("bgm", StringComparison.Ordinal)
                        && !IsSentence(name))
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
            // The first steps are skipped, because the sentence may not be audible yet.
            else if (currentClip != null && ++steps > 4 && isComplete)
            {
                sum = (
                    sum.Time + now.Time - lastMeasurement.Time,
                    sum.Narrator + now.Narrator - lastMeasurement.Narrator,
                    sum.Others + now.Others - lastMeasurement.Others);
            }

            lastMeasurement = now;
        }

        /// <summary>
        /// Subtracts the music of the narrator's own device.
        /// It is the same music as on the other devices, but a little louder.
        /// </summary>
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
