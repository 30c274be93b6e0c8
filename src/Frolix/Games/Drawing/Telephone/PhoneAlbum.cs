using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>The part of a chain that one player added: a text, or the key of a drawing's board.</summary>
sealed record PhoneStep(Wolf.Player Player, string? Text, string? Board);

/// <summary>A chain of the last game, with its drawings once they have been fetched.</summary>
sealed class PhoneChain(int number, IReadOnlyList<PhoneStep> steps)
{
    public int Number => number;

    public IReadOnlyList<PhoneStep> Steps => steps;

    /// <summary>The drawings by their board; null until they are fetched. Empty drawings are left out.</summary>
    public Dictionary<string, Wolf.StepBucket>? Drawings { get; set; }

    /// <summary>Whether the page of this chain was played to its end.</summary>
    public bool WasPlayed { get; set; }
}

/// <summary>
/// The chains of a finished game. The room forgets them when the host returns to the lobby,
/// but players can look at the album for as long as they like.
/// </summary>
sealed class PhoneAlbum
{
    /// <summary>The longest pause in a replay between two parts of a drawing, in milliseconds.</summary>
    const double replayBucketMaxInterval = 2000;

    /// <summary>Seconds before a failed download is tried again.</summary>
    const double RetryInterval = 1;

    readonly WolfRoom room;
    readonly string roomID;
    readonly int round;
    readonly Dictionary<PhoneChain, Task> downloads = [];

    public PhoneAlbum(WolfRoom room)
    {
        this.room = room;
        roomID = room.ID;
        round = room.roomStatus.round;
        Chains = [.. Enumerable.Range(1, room.roomStatus.totalPlayers).Select(CreateChain)];

        PhoneChain CreateChain(int number)
        {
            var turns = Enumerable.Range(1, room.roomStatus.totalTurns);
            return new PhoneChain(number, [.. turns.Select(turn => CreateStep(number, turn))]);
        }
    }

    public IReadOnlyList<PhoneChain> Chains { get; }

    /// <summary>Whether the player has left the album.</summary>
    public bool IsClosed { get; set; }

    PhoneStep CreateStep(int chain, int turn)
    {
        var rules = new PhoneRules(room);
        var pid = rules.DrawPhonePID(chain, turn);
        var player = room.Player(room.UID(pid));
        return turn % 2 == 0
            ? new PhoneStep(player, null, rules.DrawPhoneBoardID(chain, turn))
            : new PhoneStep(player, rules.DrawPhoneTopic(pid, turn, false), null);
    }

    /// <summary>Fetches a chain's drawings. Tries again until they have arrived or the album is closed.</summary>
    public Task Fetch(PhoneChain chain)
    {
        if (chain.Drawings != null)
            return Task.CompletedTask;
        if (!downloads.TryGetValue(chain, out var task) || task.IsCompleted)
            downloads[chain] = task = Download();
        return task;

        async Task Download()
        {
            while (true)
            {
                chain.Drawings = await FetchDrawings(chain);
                if (chain.Drawings != null || IsClosed)
                    return;
                await Clocks.Delay(RetryInterval);
            }
        }
    }

    /// <summary>Null if the server hasn't answered. Empty if nothing was drawn.</summary>
    public async Task<Dictionary<string, Wolf.StepBucket>?> FetchDrawings(PhoneChain chain)
    {
        var response = await room.DownloadPlayerBucketAll(round, chain.Number, roomID, retry: false);
        if (response is not
            {
                failed: false,
                dynamic: Dictionary<string, List<byte[]>> blocks,
                dynamic2: Dictionary<string, List<int>> counts,
            })
        {
            user.links.LogEvent("draw_phone_download_fail");
            return null;
        }

        Dictionary<string, Wolf.StepBucket> drawings = [];
        foreach (var board in chain.Steps.Select(step => step.Board).OfType<string>().Where(blocks.ContainsKey))
        {
            try
            {
                if (Wolf.StepBucket.Merge(counts[board], blocks[board], replayBucketMaxInterval) is { steps.Count: > 0 } drawing)
                    drawings[board] = drawing;
            }
            catch (InvalidDataException e)
            {
                room.LogError($"Drawing {board}: {e.Message}");
            }
        }
        return drawings;
    }
}
