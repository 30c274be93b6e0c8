using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>A stall that turns round: in front it shows the game, on its backs the ways into it.</summary>
sealed class StallCard : Widget, ITabGroup
{
    readonly StallBack[] backs;
    readonly float[] openProgress;

    /// <summary>The side that the next turn begins with.</summary>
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

    /// <summary>Somebody is choosing in it by keys.</summary>
    public bool HasKeyboardFocus =>
        Platform.Current.Input is { ShowsFocus: true, Focused: { } focused } && focused.FindUp<StallCard>() == this;

    protected override bool IsDrawn => false;

    /// <summary>Takes the side that is seen now for the one to turn away from; or, on the way back, for the front.</summary>
    public void SetStartSide(bool alwaysFront) => startSide = alwaysFront ? Front : Children.OfType<Widget>().First(c => c.Active);

    /// <summary>Turns the card to a back: 0 is closed, 1 open.</summary>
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
