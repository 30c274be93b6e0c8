using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>A stall that can flip. The front shows the game, and each back has buttons that lead into it.</summary>
sealed class StallCard : Widget, ITabGroup
{
    readonly StallBack[] backs;
    readonly float[] openProgress;

    /// <summary>The side from which the next flip starts.</summary>
    Widget startSide;

    public StallCard(Stall stall, GameStall front, params StallBack[] backs)
    {
        Stall = stall;
        startSide = Front = front;
        this.backs = backs;
        openProgress = new float[backs.Length];
        foreach (var side in new Widget[] { front }.Concat(backs))
        {
            side.Anchor = Anchor.Fill;
            side.Width = side.Height = float.NaN;
            side.Active = side == front;
            Add(side);
        }
    }

    public Stall Stall { get; }

    public GameStall Front { get; }

    public IReadOnlyList<StallBack> Backs => backs;

    public bool IsOpen => Array.Exists(openProgress, t => t > 0);

    /// <summary>Whether the player is choosing in this stall with the keyboard.</summary>
    public bool HasKeyboardFocus =>
        Platform.Current.Input is { ShowsFocus: true, Focused: { } focused } && focused.FindUp<StallCard>() == this;

    protected override bool IsDrawn => false;

    /// <summary>Sets the side from which the next flip starts: the front, or the side that is visible now.</summary>
    public void SetStartSide(bool alwaysFront) => startSide = alwaysFront ? Front : Children.OfType<Widget>().First(c => c.Active);

    /// <summary>Flips the card to a back. 0 is closed, 1 is open.</summary>
    public void SetOpenProgress(StallBack back, float progress)
    {
        openProgress[Array.IndexOf(backs, back)] = progress;
        var openIndex = Array.FindIndex(openProgress, v => v > 0);
        var (shown, open) = openIndex < 0 ? (Front, 0) : ((Widget)backs[openIndex], openProgress[openIndex]);
        if (open < .5f)
            shown = openIndex < 0 ? Front : startSide;

        var follows = !shown.Active && HasKeyboardFocus;
        foreach (var side in Children)
            side.Active = side == shown;
        if (follows)
            Platform.Current.Input.Focus(shown.Tree().OfType<Pressable>().First(), byKeyboard: true);
        Scale = Motion.FlipScale(open);
    }
}
