using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Mastermind;

/// <summary>The player's guesses from left to right, and the hidden code. The open ranking covers the guesses.</summary>
sealed class MMBoard : PaperPanel
{
    const float EdgePadding = 29, AnswerWidth = 176, AnswerGap = 39, ColumnGap = 14;

    readonly Box currentColumnBox = new() { Colour = Theme.Yolk, Radius = Theme.ButtonRadius, Active = false };
    int currentColumn = -1;

    public MMBoard(IReadOnlyList<MMPlaying_Item> columns, MMPlaying_Answer answer, MMLeaderboard leaderboard)
    {
        Columns = columns;
        Answer = answer;
        Leaderboard = leaderboard;
        Padding = default;
        foreach (var widget in (Widget[])[Confetti, currentColumnBox, .. columns, answer, leaderboard])
            Add(widget);
    }

    public IReadOnlyList<MMPlaying_Item> Columns { get; }
    public MMPlaying_Answer Answer { get; }
    public MMLeaderboard Leaderboard { get; }
    public Confetti Confetti { get; } = new();

    float ColumnDistance => (Size.X - 2 * EdgePadding - AnswerWidth - AnswerGap + ColumnGap) / Columns.Count;

    /// <summary>Highlights the column of the current guess; -1 for none.</summary>
    public void HighlightColumn(int column, bool animate)
    {
        if (column == currentColumn)
            return;
        var startShift = (currentColumn - column) * ColumnDistance;
        animate &= currentColumn >= 0;

        currentColumn = column;
        currentColumnBox.Active = column >= 0;
        Platform.Current.Scene.Sequences.Kill(currentColumnBox);
        ShiftColumnBox(animate ? 0 : 1);
        Relayout();

        if (animate && currentColumnBox.Active)
            new Sequence(currentColumnBox, unscaled: true).Run(Motion.Move, ShiftColumnBox);

        void ShiftColumnBox(float t) => currentColumnBox.Shift = new Vector2(startShift * (1 - Ease.Out(t)), 0);
    }

    protected override void ArrangeChildren()
    {
        PlaceChild(Confetti, Vector2.Zero, Size);

        var size = new Vector2(ColumnDistance - ColumnGap, Size.Y - 2 * EdgePadding);
        for (var i = 0; i < Columns.Count; i++)
            PlaceChild(Columns[i], MiddleOf(i), size);
        if (currentColumn >= 0)
            PlaceChild(currentColumnBox, MiddleOf(currentColumn), size);

        PlaceChild(Answer, new Vector2((Size.X - AnswerWidth) / 2 - EdgePadding, 0), new Vector2(AnswerWidth, size.Y));
        var guessesWidth = ColumnDistance * Columns.Count - ColumnGap;
        PlaceChild(Leaderboard, new Vector2(EdgePadding + (guessesWidth - Size.X) / 2, 0), new Vector2(guessesWidth, size.Y));

        Vector2 MiddleOf(int column) => new(EdgePadding + column * ColumnDistance + (size.X - Size.X) / 2, 0);
    }

    protected override void Draw(Painter p)
    {
        base.Draw(p);
        for (var i = 0; i < Columns.Count; i += 2)
        {
            p.Box(
                EdgePadding + i * ColumnDistance, EdgePadding, ColumnDistance - ColumnGap, Size.Y - 2 * EdgePadding,
                Theme.ButtonRadius, Theme.PaperStripe);
        }
    }
}

/// <summary>Arranges the board and, beside it, the other players.</summary>
sealed class MMTable : Widget
{
    readonly Widget board, players;

    /// <summary>0 if the board has the whole width, 1 if the players are beside it.</summary>
    float playersProgress;

    public MMTable(Widget board, Widget players)
    {
        this.board = board;
        this.players = players;
        Anchor = Anchor.Fill;
        Add(board);
        Add(players);
        players.Active = false;
        players.FadesAsOne = true;
    }

    /// <summary>Whether the players are beside the board. While the screen is visible, changes are animated.</summary>
    public bool ShowsPlayers
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            var start = playersProgress;
            var end = value ? 1 : 0;
            Platform.Current.Scene.Sequences.Kill(this);
            if (IsActive)
                new Sequence(this, unscaled: true).Run(Motion.Move, t => MovePlayers(start + (end - start) * Ease.Out(t)));
            else
                MovePlayers(end);
        }
    }

    void MovePlayers(float progress)
    {
        playersProgress = progress;
        players.Active = progress > 0;
        players.Alpha = progress;
        Relayout();
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var playersWidth = Size.X > 2100 ? 552 : 488;
        var boardWidth = Size.X - (playersWidth + Theme.Gap5) * playersProgress;
        PlaceChild(board, new Vector2((boardWidth - Size.X) / 2, 0), new Vector2(boardWidth, Size.Y));
        var playersMiddle = boardWidth + Theme.Gap5 + (playersWidth - Size.X) / 2;
        PlaceChild(players, new Vector2(playersMiddle, 0), new Vector2(playersWidth, Size.Y));
    }
}
