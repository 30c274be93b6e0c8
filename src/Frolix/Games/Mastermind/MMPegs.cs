using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Mastermind;

/// <summary>The result of a guess as four pegs. They can appear one after another.</summary>
sealed class MMPegs : Widget
{
    const double PegInterval = .15, FlashTime = .5;

    readonly Marks[] l_ans;
    readonly float radius;
    IReadOnlyList<int> pegs = NotJudged;

    /// <summary>The pegs of a guess without a result.</summary>
    public static readonly IReadOnlyList<int> NotJudged = [-2, -2, -2, -2];

    public MMPegs(float radius = 18)
    {
        this.radius = radius;
        Width = Height = radius * 4.7f;
        l_ans = [.. NotJudged.Select(_ => new Marks(1, radius))];
        foreach (var peg in l_ans)
            Add(peg);
    }

    protected override bool IsDrawn => false;

    /// <param name="value">
    /// For each peg 1 if a colour is in its place, 0 if it is elsewhere in the code, or less if it is missing.
    /// </param>
    /// <param name="isNow">Whether the pegs are in the column of the current guess.</param>
    public void Show(IReadOnlyList<int> value, bool isNow = false)
    {
        pegs = value;
        for (var i = 0; i < l_ans.Length; i++)
        {
            l_ans[i].RightPlaceCount = value[i] == 1 ? 1 : 0;
            l_ans[i].WrongPlaceCount = value[i] == 0 ? 1 : 0;
            l_ans[i].IsCurrent = isNow;
        }
    }

    /// <summary>Shows the pegs one after another.</summary>
    /// <param name="playsSounds">
    /// Whether each peg for a colour in its place plays a sound. Each sound is higher than the one before.
    /// </param>
    public void Play(bool playsSounds)
    {
        Reset();
        for (var i = 0; i < l_ans.Length; i++)
        {
            var peg = l_ans[i];
            var soundNumber = playsSounds && pegs[i] == 1 ? pegs.Take(i + 1).Count(p => p == 1) : 0;
            peg.Alpha = 0;
            new Sequence(this, unscaled: true).Wait(PegInterval * i).Run(FlashTime, Shine, Ring);

            void Shine(float t)
            {
                peg.Alpha = 1;
                peg.GammaCorrection = 1.25f - .25f * t;
                peg.Zoom = 1 + .5f * (1 - Ease.Out(t));
            }

            void Ring()
            {
                if (soundNumber > 0)
                    AudioSet.playSFX($"mm{soundNumber}");
            }
        }
    }

    /// <summary>Stops the animation and shows all pegs.</summary>
    public void Reset()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        foreach (var peg in l_ans)
        {
            peg.Alpha = 1;
            peg.GammaCorrection = 1;
            peg.Zoom = 1;
        }
    }

    protected override void ArrangeChildren()
    {
        for (var i = 0; i < l_ans.Length; i++)
            PlaceChild(l_ans[i], new Vector2(i % 2 - .5f, .5f - i / 2) * radius * 2.7f, new Vector2(2 * radius));
    }
}
