/*
 * Puts a Mastermind game into a chosen state by writing the room's data instead of playing. Play
 * opens the room, uploads the settings, starts the game, sets the code and lets arrange write
 * guesses before the screen is refreshed. Entered keys and the then action follow only after the
 * menu's tweening, so they act on the open screen. Guess writes a deck for one seat, and Solve and
 * Miss call it for seat 0.
 */
using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Devtools.Samples;

/// <summary>A game of Mastermind: its beginning, middle and end, with few and many players.</summary>
static class MastermindPlaySamples
{
    const string Code = "3,4,0,2";

    /// <summary>Guesses from bad to good. The last one is the code.</summary>
    static readonly string[] Guesses = ["0,0,1,1", "2,0,3,4", "3,2,0,5", "3,0,6,2", "3,7,0,2", "3,5,0,2", "3,6,0,2", "3,1,0,2", "3,0,0,2", Code];

    public static IEnumerable<Sample> All =>
    [
        new("MM_Playing/start", () => Play(3)),
        new("MM_Playing/middle", () => Play(4, room =>
        {
            // Play(4) makes five seats, 0 to 4, and each gets a different number of guesses.
            Guess(room, 0, 5);
            Guess(room, 1, 6);
            Guess(room, 2, 6, solved: true);
            Guess(room, 3, 4);
            Guess(room, 4, 3);
        }, keys: [3, 4, 0, 2])),
        new("MM_Playing/alone-10-colours", () => Play(0, room => Guess(room, 0, 2), colours: 10, keys: [9, 4])),
        new("MM_Playing/6-colours", () => Play(6, room => Guess(room, 0, 3), colours: 6, limit: -1, keys: [1, 3, 5])),
        new("MM_Playing/18-players", () => Play(17, EverybodyGuesses)),
        new("MM_Playing/somebody-offline", () => Play(2, room => Guess(room, 1, 2), then: sample => sample.Disconnect(0))),
        new("MM_Playing/solved-first", () => Play(3, room => Guess(room, 1, 3), then: _ => Solve(5))),
        new("MM_Playing/others-offline", () => Play(3, room => Guess(room, 1, 3, solved: true), then: sample =>
        {
            sample.Disconnect(1);
            sample.Disconnect(2);
            Solve(5);
        })),
        new("MM_Playing/out-of-guesses", () => Play(3, room => Guess(room, 2, 4, solved: true), then: _ => Miss())),
        new("MM_Playing/ranking-alone", () => Play(0, then: _ => Solve(6))),
        new("MM_Playing/ranking-3-players", () => Play(2, room =>
        {
            Guess(room, 1, 4, solved: true);
            Guess(room, 2, 10);
        }, then: _ => Solve(5))),
        new("MM_Playing/ranking-18-players", () => Play(17, room =>
        {
            // Seats 4, 9 and 14 fail with all 10 guesses. The others solve it in 4 to 9, for
            // example seat 8 in 6, so several players share a rank.
            for (var seat = 1; seat <= 17; seat++)
            {
                var solved = seat % 5 != 4;
                Guess(room, seat, solved ? 4 + seat % 6 : 10, solved);
            }
        }, then: _ => Solve(9))),
        new("MM_Playing/nobody-solved", () => Play(1, room => Guess(room, 1, 10), then: _ => Miss())),
        new("MM_Playing/leaving", () => Play(2, then: _ => Platform.Current.Input.Back())),
        new("MM_Playing/leaving-guests", () => Play(2, then: _ =>
        {
            // The guest count is set before going back, so that it already holds when the screen
            // reacts.
            user.guests.Count = 2;
            Platform.Current.Input.Back();
        })),
    ];

    /// <param name="arrange">Changes the players' records before the screen opens.</param>
    /// <param name="keys">Colours that the player has already entered.</param>
    static void Play(
        int others, Action<WolfRoom>? arrange = null, int colours = 8, int limit = 180_000,
        int[]? keys = null, Action<SampleRoom>? then = null) =>
        SampleRoom.Open(Wolf.GameID.mastermind, others, sample =>
        {
            var room = user.room;
            room.settings.mastermind_total_colors = colours;
            room.settings.mastermind_allow_repeat = false;
            room.settings.mastermind_win_con_steps = true;
            room.settings.action_time = limit;
            room.UploadSettings(room.settings);

            SampleRoom.StartGame();
            // Set after StartGame, so that the start cannot replace it, and uploaded before any
            // guesses are written.
            room.roomStatus.topics = [Code];
            room.UploadRoomStatus(room.roomStatus);
            arrange?.Invoke(room);

            user.menu.Refresh();
            user.menu.AfterTweening(() =>
            {
                // Colours count from 0 but keys from 1, so colour 3 is key 4, and the remainder
                // turns colour 9 into key 0.
                foreach (var colour in keys ?? [])
                    Platform.Current.Input.KeyDown(new KeyPress(Key.Digit0 + (colour + 1) % 10));
                then?.Invoke(sample);
            });
        });

    static void EverybodyGuesses(WolfRoom room)
    {
        // Gives each seat 1 to 8 guesses: seat 2 gets 1 + 10 % 8 = 3. Seats 3, 10 and 17 solve the
        // code.
        for (var seat = 0; seat < room.d_playerInfos.Count; seat++)
            Guess(room, seat, 1 + seat * 5 % 8, solved: seat % 7 == 3);
    }

    static void Guess(WolfRoom room, int seat, int guesses, bool solved = false)
    {
        // Seats count from 0 and pid from 1. First throws if no player has that pid.
        var info = room.d_playerInfos.Values.First(i => i.pid == seat + 1);
        // Takes the first guesses of the list and then corrects the last one. A solved deck of 4
        // is three wrong guesses and the code. An unsolved deck of 10 would end with the code, so
        // its last entry is replaced by a wrong guess. A solved deck needs at least one guess.
        info.deck = [.. Guesses.Take(guesses)];
        if (solved)
            info.deck[^1] = Code;
        else if (guesses == Guesses.Length)
            info.deck[^1] = Guesses[0];
        room.UploadPlayerInfo(info);
    }

    static void Solve(int guesses) => Guess(user.room, 0, guesses, solved: true);

    static void Miss() => Guess(user.room, 0, Guesses.Length);
}
