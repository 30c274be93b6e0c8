using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Mastermind;

/// <summary>The own guesses from left to right, and the hidden code. The ranking lies over the guesses when it is open.</summary>
sealed class MMBoard : PaperPanel
{
    const float Side = 29, AnswerWidth = 176, AnswerGap = 39, ColumnGap = 14;

    readonly Box now = new() { Colour = Theme.Yolk, Radius = Theme.ButtonRadius, Active = false };
    int current = -1;

    public MMBoard(IReadOnlyList<MMPlaying_Item> columns, MMPlaying_Answer answer, MMLeaderboard leaderboard)
    {
        Columns = columns;
        Answer = answer;
        Leaderboard = leaderboard;
        Padding = default;
        foreach (var widget in (Widget[])[Confetti, now, .. columns, answer, leaderboard])
            Add(widget);
    }

    public IReadOnlyList<MMPlaying_Item> Columns { get; }
    public MMPlaying_Answer Answer { get; }
    public MMLeaderboard Leaderboard { get; }
    public Confetti Confetti { get; } = new();

    float Pitch => (Size.X - 2 * Side - AnswerWidth - AnswerGap + ColumnGap) / Columns.Count;

    /// <summary>Lights the column that is being filled; -1 for none.</summary>
    public void Light(int column, bool animate)
    {
        if (column == current)
            return;
        var from = (current - column) * Pitch;
        animate &= current >= 0;

        current = column;
        now.Active = column >= 0;
        Platform.Current.Scene.Sequences.Kill(now);
        now.Shift = Vector2.Zero;
        Relayout();

        if (animate && now.Active)
            new Sequence(now, unscaled: true).Run(Motion.Move, t => now.Shift = new Vector2(from * (1 - Ease.Out(t)), 0));
    }

    protected override void ArrangeChildren()
    {
        PlaceChild(Confetti, Vector2.Zero, Size);

        var size = new Vector2(Pitch - ColumnGap, Size.Y - 2 * Side);
        for (var i = 0; i < Columns.Count; i++)
            PlaceChild(Columns[i], Middle(i), size);
        if (current >= 0)
            PlaceChild(now, Middle(current), size);

        PlaceChild(Answer, new Vector2((Size.X - AnswerWidth) / 2 - Side, 0), new Vector2(AnswerWidth, size.Y));
        var guesses = Pitch * Columns.Count - ColumnGap;
        PlaceChild(Leaderboard, new Vector2(Side + (guesses - Size.X) / 2, 0), new Vector2(guesses, size.Y));

        Vector2 Middle(int column) => new(Side + column * Pitch + (size.X - Size.X) / 2, 0);
    }

    protected override void Draw(Painter p)
    {
        base.Draw(p);
        for (var i = 0; i < Columns.Count; i += 2)
            p.Box(Side + i * Pitch, Side, Pitch - ColumnGap, Size.Y - 2 * Side, Theme.ButtonRadius, Theme.PaperStripe);
    }
}

/// <summary>The board, and beside it the other players when there are any.</summary>
sealed class MMTable : Widget
{
    readonly Widget board, players;

    public MMTable(Widget board, Widget players)
    {
        this.board = board;
        this.players = players;
        Anchor = Anchor.Fill;
        Add(board);
        Add(players);
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var beside = !players.Active ? 0
            : Size.X > 2100 ? 552
            : 488;
        var room = Size.X - (beside == 0 ? 0 : beside + Theme.Inside);
        PlaceChild(board, new Vector2((room - Size.X) / 2, 0), new Vector2(room, Size.Y));
        PlaceChild(players, new Vector2((Size.X - beside) / 2, 0), new Vector2(beside, Size.Y));
    }
}
