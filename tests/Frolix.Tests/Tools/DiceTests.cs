using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Tools;

namespace Frolix.Tests;

public sealed class DiceTests : IApp, IDisposable
{
    readonly Stage stage;
    readonly DiceComponent screen = new();

    public DiceTests()
    {
        stage = new Stage(this);
        Show(true);
        Settle();
    }

    void IApp.Start(StartOptions options)
    {
        JUtils.Random.Seed(5);
        Platform.Current.Scene.Root.Add(new Widget { Anchor = Anchor.Fill, Components = [screen] });
    }

    public void Dispose() => stage.Dispose();

    void Show(bool show)
    {
        using (stage.Platform.Enter())
            screen.SetActive(show);
        stage.Run(.1);
    }

    void Settle() => Assert.True(stage.RunUntil(() => screen.IsResting, maxSeconds: 8), "The dice never came to rest.");

    void Throw()
    {
        var free = screen.l_dices.Where(d => !d.locked).Select(d => (Die: d, d.Position)).ToArray();
        using (stage.Platform.Enter())
            screen.AddForce();
        stage.Run(.1);
        Assert.All(free, f => Assert.NotEqual(f.Position, f.Die.Position));
        Settle();
    }

    void Tap(DiceComponent_Dice die) => stage.Tap(screen.go_root!.Tree().OfType<DiceView>().Single().PointOf(die));

    Button Button(string icon) => screen.go_root!.Tree().OfType<Button>().Single(b => b.Icon == icon);

    static int NumberOf(DiceComponent_Dice die) => DieShape.Faces.MaxBy(f => Vector3.Transform(f.Out, die.Orientation).Z).Value;

    (Vector3, Quaternion)[] Placements() => [.. screen.l_dices.Select(d => (d.Position, d.Orientation))];

    [Fact]
    public void Dice_always_land_flat_and_every_number_is_equally_likely()
    {
        var counts = new int[7];
        const int throwCount = 160;
        for (var i = 0; i < throwCount; i++)
        {
            // The new die lands when the other dice have been lying for a while.
            stage.Tap(Button("minus"));
            stage.Tap(Button("plus"));
            Settle();
            Throw();
            foreach (var die in screen.l_dices)
            {
                Assert.True(die.IsFlat);
                Assert.InRange(MathF.Abs(die.Position.X), 0, DiceTray.HalfWidth);
                Assert.InRange(MathF.Abs(die.Position.Y), 0, DiceTray.HalfDepth);
                counts[NumberOf(die)]++;
            }
        }

        // Fair dice pass this check in 99,999 of 100,000 runs. The throws differ from run to run, despite the fixed seed.
        var expectedCount = throwCount * screen.l_dices.Count / 6.0;
        Assert.InRange(counts.Skip(1).Sum(n => (n - expectedCount) * (n - expectedCount) / expectedCount), 0, 30.9);
    }

    [Fact]
    public void Locked_dice_stay_in_place_until_they_are_unlocked()
    {
        var locked = screen.l_dices[2];
        Tap(locked);
        Settle();
        var placementsBefore = Placements();
        for (var i = 0; i < 5; i++)
            Throw();
        Assert.Equal(placementsBefore[2], Placements()[2]);
        Assert.All(new[] { 0, 1, 3, 4 }, i => Assert.NotEqual(placementsBefore[i], Placements()[i]));

        Show(false);
        var hidden = Placements();
        Show(true);
        Assert.Equal(hidden, Placements());
        Assert.True(locked.locked);

        Tap(locked);
        Throw();
        Assert.NotEqual(placementsBefore[2], Placements()[2]);
    }

    [Fact]
    public void There_can_be_one_to_six_dice()
    {
        Assert.Equal(5, screen.l_dices.Count);
        stage.Tap(Button("plus"));
        Assert.Equal((6, false, true), (screen.l_dices.Count, Button("plus").IsActive, Button("minus").IsActive));
        for (var left = 5; left >= 1; left--)
        {
            stage.Tap(Button("minus"));
            Assert.Equal(left, screen.l_dices.Count);
        }
        Assert.Equal((true, false), (Button("plus").IsActive, Button("minus").IsActive));
    }
}
