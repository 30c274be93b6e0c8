using System.Globalization;
using System.Numerics;
using Frolix.Devtools;
using Frolix.Engine;
using Frolix.Games.CardRing;
using Frolix.Shell;

namespace Frolix.Benchmarks;

/// <summary>Drags cards out of the ring like a player until it breaks, and prints how long the frames took.</summary>
static class CardRing
{
    public const string Argument = "--card-ring";

    /// <summary>The ring breaks at the latest when this many neighbouring cards are taken.</summary>
    const int MaxTakenCards = 8;

    public static async Task Play(AppWindow window)
    {
        List<double> allFrames = [], frames = [];
        await Clocks.Delay(3);
        window.Drawn = frames.Add;
        Sample.Find("Fire_Playing/dealing")!.Open();
        var table = user.menu.Screen<FireComponent_Playing>(UIView.Fire_Playing);
        while (table.l_cards.Count == 0 || !table.l_cards.TrueForAll(card => card.Visible))
            await Clocks.Delay(.05);
        await Clocks.Delay(.5);
        PrintFrameTime("dealing");

        for (var takenCards = 0; takenCards < MaxTakenCards && !FireGame.Instance.b_breakBridge; takenCards++)
        {
            var card = table.l_cards.Where(c => c.Active).MaxBy(c => c.Place.Middle.X)!;
            await DragCard(card.ToWorld(Vector2.Zero), card.Place.Outwards);
            await Clocks.Delay(2.2);
            Tap();
            await Clocks.Delay(.3);
        }
        PrintFrameTime("drawing_cards");

        await Clocks.Delay(2.5);
        PrintFrameTime("breaking");
        (frames, allFrames) = (allFrames, []);
        PrintFrameTime("all");

        void PrintFrameTime(string part)
        {
            frames.Sort();
            Console.WriteLine(string.Create(
                CultureInfo.InvariantCulture, $"{part}_95th {frames[frames.Count * 95 / 100] * 1000:0.#} ms"));
            allFrames.AddRange(frames);
            frames.Clear();
        }
    }

    /// <summary>Drags a card out of the ring and along it for 0.8 seconds.</summary>
    static async Task DragCard(Vector2 from, Vector2 outwards)
    {
        var input = Platform.Current.Input;
        input.PointerMoved(from);
        await Clocks.Delay(.2);

        input.PointerDown(from);
        var alongRing = new Vector2(-outwards.Y, outwards.X);
        var position = from;
        for (var startedAt = Clocks.RealTime; Clocks.RealTime - startedAt is < .8 and var elapsed; await Clocks.Delay(.005))
        {
            position = from + 200 * MathF.Sin((float)elapsed * 4) * outwards + 150 * (float)elapsed * alongRing;
            input.PointerMoved(position);
        }
        input.PointerUp(position);
    }

    static void Tap()
    {
        var input = Platform.Current.Input;
        input.PointerMoved(Vector2.Zero);
        input.PointerDown(Vector2.Zero);
        input.PointerUp(Vector2.Zero);
    }
}
