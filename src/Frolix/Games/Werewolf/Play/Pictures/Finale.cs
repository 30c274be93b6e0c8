using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using SkiaSharp;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Shows at the end of the game who has won.
/// The winners appear one after another, in the costumes of their roles. It closes after a few seconds or a tap.
/// </summary>
sealed class Finale : Widget
{
    /// <summary>Seconds until the finale closes automatically.</summary>
    public const float ShownTime = 7;

    const float WinnerInterval = .13f, TitleDelay = 1.1f;
    const float TextsHeight = 300;

    readonly UIAdvLabel title = new()
    {
        FontSize = Theme.Mega, Heavy = true,
        effectList = UIAdvLabel.WinnerEffects(Theme.Game("werewolf")),
    };
    readonly Label reason = new() { FontSize = Theme.H2, Heavy = true };
    readonly Confetti confetti = new();
    readonly Panel winners = new();
    SKColor lightColour;
    float elapsed;
    bool isTitleShown;

    public Finale()
    {
        Anchor = Anchor.Fill;
        Touchable = true;
        Bleed = new Edges(600);
        Tapped = () => elapsed = Math.Max(elapsed, ShownTime);
        foreach (var part in (Widget[])[confetti, winners, title, reason])
            Add(part);
    }

    /// <summary>Called when the finale is over.</summary>
    public Action? Ended { get; set; }

    /// <param name="lightColour">The colour of the light behind the winners.</param>
    /// <param name="key">Key of the text that says who has won. The key of the reason has "_why" at the end.</param>
    public void Begin(SKColor lightColour, string key, IEnumerable<Wolf.PlayerInfo> players)
    {
        this.lightColour = lightColour;
        title.Key = key;
        reason.Key = key + "_why";
        elapsed = 0;
        isTitleShown = false;
        title.Alpha = reason.Alpha = 0;

        winners.Clear();
        foreach (var info in players.OrderBy(info => info.pid))
            winners.Add(new Winner(info));

        Relayout();
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        elapsed += seconds;
        Redraw();
        var i = 0;
        foreach (var winner in winners.Children.OfType<Winner>())
            winner.Pose(elapsed - .3f - WinnerInterval * i++);

        if (elapsed > TitleDelay && !isTitleShown)
        {
            isTitleShown = true;
            confetti.Burst();
            Tween.Pop(title, .6f, Motion.Show).Play();
            Tween.Fade(title, 0, 1, Motion.Quick).Play();
            Tween.Fade(reason, 0, 1, Motion.Move, Motion.Show).Play();
        }

        if (elapsed < ShownTime)
            return true;
        Ended?.Invoke();
        return false;
    }

    protected override void ArrangeChildren()
    {
        PlaceChild(confetti, default, Size);
        PlaceChild(title, new Vector2(0, TextsHeight - 100 - Size.Y / 2), new Vector2(Size.X, Theme.Mega * 1.3f));
        PlaceChild(reason, new Vector2(0, 70 - Size.Y / 2), new Vector2(Size.X, Theme.H2 * 1.45f));

        var area = new Vector2(Size.X, Size.Y - TextsHeight);
        PlaceChild(winners, new Vector2(0, TextsHeight / 2), area);

        var rows = Enumerable.Range(1, 3).MaxBy(rows => Winner.FigureWidthIn(CellSize(rows)));
        var columnCount = ColumnCountFor(rows);
        var size = CellSize(rows);
        for (var i = 0; i < winners.Children.Count; i++)
        {
            var row = i / columnCount;
            var winnersInThisRow = Math.Min(columnCount, winners.Children.Count - row * columnCount);
            var position = new Vector2(
                (i % columnCount - (winnersInThisRow - 1) / 2f) * size.X,
                ((rows - 1) / 2f - row) * size.Y);
            PlaceChild((Widget)winners.Children[i], position, size);
        }

        int ColumnCountFor(int rows) => Math.Max(1, (winners.Children.Count + rows - 1) / rows);

        Vector2 CellSize(int rows) => Vector2.Min(new(area.X / ColumnCountFor(rows), area.Y / rows), new(420, 540));
    }

    /// <summary>Beams of light turn behind the winners.</summary>
    protected override void Draw(Painter p)
    {
        const int beamCount = 9;
        float x = Size.X / 2, y = (Size.Y - TextsHeight) * .55f;
        var beamLength = Size.X;
        var showProgress = Math.Clamp(elapsed / Motion.Show, 0, 1);
        p.Glow(x, y, 900, lightColour, .4f * showProgress);
        for (var i = 0; i < beamCount; i++)
        {
            var beamAngle = elapsed * .09f + i * MathF.Tau / beamCount;
            var beamWidth = MathF.Tau / beamCount * .42f * showProgress;
            using var beam = new SKPathBuilder();
            beam.MoveTo(x, y);
            beam.LineTo(x + beamLength * MathF.Cos(beamAngle), y + beamLength * MathF.Sin(beamAngle));
            beam.LineTo(x + beamLength * MathF.Cos(beamAngle + beamWidth), y + beamLength * MathF.Sin(beamAngle + beamWidth));
            beam.Close();
            using var path = beam.Detach();
            p.Path(path, Colours.Fade(Theme.Light, .07f));
        }
    }

    /// <summary>A winner in the costume of the role, who rises from below the stage.</summary>
    sealed class Winner : Widget
    {
        const float NameHeight = 62, JumpHeight = 26;
        const float HeightPerWidth = 300f / 280;
        readonly string role;
        readonly bool isAlive;
        readonly Label nameLabel;
        float elapsed;

        public Winner(Wolf.PlayerInfo info)
        {
            role = "role/" + RolePictures.NameOf(info.job);
            isAlive = !info.is_dead;
            Bleed = new Edges(60);
            Add(nameLabel = new Label
            {
                Text = user.room.Player(info.uid).name,
                FontSize = Theme.Lead, Heavy = true, AllowsTruncation = true, Alpha = 0,
            });
        }

        /// <summary>The width of the figure in a place of this size.</summary>
        public static float FigureWidthIn(Vector2 size) => Math.Min(size.X * .94f, (size.Y - NameHeight - 44) / HeightPerWidth);

        public void Pose(float elapsed)
        {
            this.elapsed = elapsed;
            nameLabel.Alpha = Math.Clamp(elapsed * 4 - 1, 0, 1);
            Redraw();
        }

        protected override void ArrangeChildren() =>
            PlaceChild(nameLabel, new Vector2(0, NameHeight / 2 - Size.Y / 2), new Vector2(Size.X - 16, NameHeight));

        protected override void Draw(Painter p)
        {
            var floorY = Size.Y - NameHeight - 14;
            float width = FigureWidthIn(Size), height = width * HeightPerWidth;
            // The figures stand behind a bar. Living players jump for joy.
            var jump = isAlive ? JumpHeight * MathF.Abs(MathF.Sin(Math.Max(0, elapsed - 1) * 5)) : 0;
            var riseProgress = Ease.Pop(Math.Clamp(elapsed / Motion.Scene, 0, 1));
            var place = SKRect.Create((Size.X - width) / 2, floorY + JumpHeight - height * riseProgress - jump, width, height);

            p.Box(-1, floorY, Size.X + 2, 14, 0, Theme.Yolk);
            p.Canvas.Save();
            p.Canvas.ClipRect(SKRect.Create(-60, -60, Size.X + 120, floorY + 60));
            p.Rim(role, place, Framework.Figure.RimWidth, Theme.Paper, gliding: true);
            p.Art(role, place, gliding: true);
            p.Canvas.Restore();
        }
    }
}
