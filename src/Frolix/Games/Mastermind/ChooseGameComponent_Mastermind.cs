using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Mastermind;

/// <summary>
/// The stall picture of Mastermind: a lock with a large and a small row of beads,
/// which change colour one after another.
/// </summary>
sealed class ChooseGameComponent_Mastermind : ArtPanel, IAnimatedPicture
{
    const int BeadCount = 4, LastColour = 6;
    const float intv = .8f, intv_flash = .5f;

    readonly Peg[] l_spr, l_spr_small;
    readonly int[] l_i = [0, 1, 2, 3], l_i_small = [0, 1, 2, 3];
    int index_;

    public ChooseGameComponent_Mastermind()
    {
        AddAt(new Sprite("stall/lock"));
        l_spr = [.. Enumerable.Range(0, BeadCount).Select(i => AddAt(new Peg(i), 52 + i * 65, 111, 60, 60))];
        l_spr_small = [.. Enumerable.Range(0, BeadCount).Select(i => AddAt(new Peg(i), 118 + i * 32, 202, 26, 26))];
        foreach (var bead in l_spr.Concat(l_spr_small))
            bead.Tweens["flash"] = [Tween.Scale(bead, new Vector2(.5f), Vector2.One, intv_flash, ease: Ease.Pop)];
    }

    public void Reset() => Platform.Current.Scene.Sequences.Kill(this);

    /// <summary>Changes every bead once.</summary>
    public float Play()
    {
        var play = new Sequence(this, unscaled: true);
        for (var i = 0; i < BeadCount; i++)
            play.Call(LoopAndPlay).Wait(intv);
        return (float)play.Duration;
    }

    public void LoopAndPlay()
    {
        l_i_small[index_] = PickFreeColour(l_i_small);
        l_i[index_] = PickFreeColour(l_i);
        UpdateColors();
        l_spr_small[index_].Tweens.Play("flash");
        l_spr[index_].Tweens.Play("flash");
        index_ = (index_ + 1) % BeadCount;

        static int PickFreeColour(int[] row)
        {
            var free = Enumerable.Range(0, LastColour + 1).Except(row).ToArray();
            return free[JUtils.Random.Next(0, free.Length)];
        }
    }

    public void UpdateColors()
    {
        for (var i = 0; i < BeadCount; i++)
        {
            l_spr[i].Kind = l_i[i];
            l_spr_small[i].Kind = l_i_small[i];
        }
    }
}
