using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Mastermind;

/// <summary>The hidden code. It is revealed when the player has finished.</summary>
sealed class MMPlaying_Answer : MMColumn
{
    const double PegInterval = .15, FlipTime = .5;

    readonly Icon spr_star = new("lock", 44);
    readonly Label title = new("MM_Playing_answer") { FontSize = Theme.Small + 2, Heavy = true };
    readonly HiddenPeg[] covers = [.. MMCode.NoColours.Select(_ => new HiddenPeg(92))];
    readonly Peg[] l_slots = [.. MMCode.NoColours.Select(_ => new Peg(Peg.None) { Active = false })];
    bool b_answeron;

    public MMPlaying_Answer()
    {
        Add(spr_star);
        Add(title);
        foreach (var widget in covers.Concat<Widget>(l_slots))
            Add(widget);
    }

    protected override bool IsDrawn => true;

    /// <param name="animate">Whether the colours are revealed one after another.</param>
    /// <param name="delay">Seconds before the first colour is revealed.</param>
    public void InitAnswerOn(IReadOnlyList<int> code, bool animate, double delay = 0)
    {
        for (var i = 0; i < l_slots.Length; i++)
            l_slots[i].Kind = code[i];
        if (b_answeron)
            return;
        b_answeron = true;
        if (animate)
            PlayResult(delay);
        else
            SetOpen(true);
    }

    public void InitAnswerOff()
    {
        b_answeron = false;
        SetOpen(false);
    }

    void SetOpen(bool open)
    {
        Platform.Current.Scene.Sequences.Kill(this);
        spr_star.Image = open ? "star" : "lock";
        for (var i = 0; i < l_slots.Length; i++)
        {
            covers[i].Active = !open;
            l_slots[i].Active = open;
            covers[i].Scale = l_slots[i].Scale = Vector2.One;
        }
    }

    void PlayResult(double delay)
    {
        SetOpen(false);
        for (var i = 0; i < l_slots.Length; i++)
        {
            var cover = covers[i];
            var slot = l_slots[i];
            new Sequence(this, unscaled: true).Wait(delay + PegInterval * i).Run(FlipTime, t =>
            {
                var open = t > .4f;
                cover.Active = !open;
                slot.Active = open;
                cover.Scale = new Vector2(Math.Max(.02f, 1 - t / .4f), 1);
                slot.Scale = new Vector2(Math.Max(.02f, Ease.Pop((t - .4f) / .6f)), 1);
            }, () => AudioSet.playSFX("card_flip"));
        }

        new Sequence(this, unscaled: true)
            .Wait(delay)
            .Run(FlipTime, t => spr_star.GammaCorrection = 1.25f - .25f * t, () => spr_star.Image = "star");
    }

    protected override void ArrangeChildren()
    {
        ArrangeEnds(spr_star, title);
        for (var i = 0; i < l_slots.Length; i++)
        {
            PlaceChild(covers[i], PositionOf(i), new Vector2(BeadSize));
            PlaceChild(l_slots[i], PositionOf(i), new Vector2(BeadSize));
        }
    }

    protected override void Draw(Painter p) => p.Box(0, 0, Size.X, Size.Y, Theme.ButtonRadius, Theme.HueOf(this).Deep);
}
