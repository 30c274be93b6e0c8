using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using SkiaSharp;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The moment in which everybody learns who has won: those players step into the light one after another,
/// each as what they were. It goes by itself, or at a tap.
/// </summary>
sealed class Finale : Widget
{
    const float Length = 7, Apart = .13f, Said = 1.1f;
    const float Texts = 300;

    readonly UIAdvLabel title = new()
    {
        FontSize = Theme.Mega, Heavy = true,
        effectList = UIAdvLabel.Triumph(Theme.Game("werewolf")),
    };
    readonly Label reason = new() { FontSize = Theme.H2, Heavy = true };
    readonly Confetti confetti = new();
    readonly Panel winners = new();
    SKColor light;
    float time;
    bool isSaid;

    public Finale()
    {
        Anchor = Anchor.Fill;
        Touchable = true;
        Bleed = new Edges(600);
        Tapped = () => time = Math.Max(time, Length);
        foreach (var part in (Widget[])[confetti, winners, title, reason])
            Add(part);
    }

    /// <summary>Runs when it is over.</summary>
    public Action? Ended { get; set; }

    /// <param name="light">What the winners stand in.</param>
    /// <param name="key">Key of who has won; with an ending for why.</param>
    public void Begin(SKColor light, string key, IEnumerable<Wolf.PlayerInfo> players)
    {
        this.light = light;
        title.Key = key;
        reason.Key = key + "_why";
        time = 0;
        isSaid = false;
        title.Alpha = reason.Alpha = 0;

        winners.Clear();
        foreach (var info in players.OrderBy(info => info.pid))
            winners.Add(new Winner(info));

        Relayout();
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        time += seconds;
        Redraw();
        var i = 0;
        foreach (var winner in winners.Children.OfType<Winner>())
            winner.Pose(time - .3f - Apart * i++);

        if (time > Said && !isSaid)
        {
            isSaid = true;
            confetti.Burst();
            Tween.Pop(title, .6f, Motion.Show).Play();
            Tween.Fade(title, 0, 1, Motion.Quick).Play();
            Tween.Fade(reason, 0, 1, Motion.Move, Motion.Show).Play();
        }

        if (time < Length)
            return true;
        Ended?.Invoke();
        return false;
    }

    protected override void ArrangeChildren()
    {
        PlaceChild(confetti, default, Size);
        PlaceChild(title, new Vector2(0, Texts - 100 - Size.Y / 2), new Vector2(Size.X, Theme.Mega * 1.3f));
        PlaceChild(reason, new Vector2(0, 70 - Size.Y / 2), new Vector2(Size.X, Theme.H2 * 1.45f));

        var area = new Vector2(Size.X, Size.Y - Texts);
        PlaceChild(winners, new Vector2(0, Texts / 2), area);

        var rows = Enumerable.Range(1, 3).MaxBy(rows => Winner.Figure(Cell(rows)));
        var inRow = InRow(rows);
        var size = Cell(rows);
        for (var i = 0; i < winners.Children.Count; i++)
        {
            var row = i / inRow;
            var across = Math.Min(inRow, winners.Children.Count - row * inRow);
            var place = new Vector2((i % inRow - (across - 1) / 2f) * size.X, ((rows - 1) / 2f - row) * size.Y);
            PlaceChild((Widget)winners.Children[i], place, size);
        }

        int InRow(int rows) => Math.Max(1, (winners.Children.Count + rows - 1) / rows);

        Vector2 Cell(int rows) => Vector2.Min(new(area.X / InRow(rows), area.Y / rows), new(420, 540));
    }

    /// <summary>Beams of light turn behind the stage.</summary>
    protected override void Draw(Painter p)
    {
        const int beams = 9;
        float x = Size.X / 2, y = (Size.Y - Texts) * .55f;
        var reach = Size.X;
        var came = Math.Clamp(time / Motion.Show, 0, 1);
        p.Glow(x, y, 900, light, .4f * came);
        for (var i = 0; i < beams; i++)
        {
            var from = time * .09f + i * MathF.Tau / beams;
            var wide = MathF.Tau / beams * .42f * came;
            using var beam = new SKPathBuilder();
            beam.MoveTo(x, y);
            beam.LineTo(x + reach * MathF.Cos(from), y + reach * MathF.Sin(from));
            beam.LineTo(x + reach * MathF.Cos(from + wide), y + reach * MathF.Sin(from + wide));
            beam.Close();
            using var path = beam.Detach();
            p.Path(path, Colours.Fade(Theme.Light, .07f));
        }
    }

    /// <summary>A player in costume, who rises from below the stage.</summary>
    sealed class Winner : Widget
    {
        const float NameHeight = 62, Hop = 26;
        const float Shape = 300f / 280;
        readonly string role;
        readonly bool lives;
        readonly Label name;
        float time;

        public Winner(Wolf.PlayerInfo info)
        {
            role = "role/" + RolePictures.Face(info.job);
            lives = !info.is_dead;
            Bleed = new Edges(60);
            Add(name = new Label
            {
                Text = user.room.Player(info.uid).name,
                FontSize = Theme.Lead, Heavy = true, MayBeCut = true, Alpha = 0,
            });
        }

        /// <summary>How wide somebody is in a place of this size.</summary>
        public static float Figure(Vector2 size) => Math.Min(size.X * .94f, (size.Y - NameHeight - 44) / Shape);

        public void Pose(float time)
        {
            this.time = time;
            name.Alpha = Math.Clamp(time * 4 - 1, 0, 1);
            Redraw();
        }

        protected override void ArrangeChildren() =>
            PlaceChild(name, new Vector2(0, NameHeight / 2 - Size.Y / 2), new Vector2(Size.X - 16, NameHeight));

        protected override void Draw(Painter p)
        {
            var foot = Size.Y - NameHeight - 14;
            float wide = Figure(Size), high = wide * Shape;
            // Everybody stands behind the counter. Those who have lived to see it jump for joy.
            var jump = lives ? Hop * MathF.Abs(MathF.Sin(Math.Max(0, time - 1) * 5)) : 0;
            var came = Ease.Pop(Math.Clamp(time / Motion.Scene, 0, 1));
            var place = SKRect.Create((Size.X - wide) / 2, foot + Hop - high * came - jump, wide, high);

            p.Box(-1, foot, Size.X + 2, 14, 0, Theme.Yolk);
            p.Canvas.Save();
            p.Canvas.ClipRect(SKRect.Create(-60, -60, Size.X + 120, foot + 60));
            p.Rim(role, place, Framework.Figure.Rim, Theme.Paper, gliding: true);
            p.Art(role, place, gliding: true);
            p.Canvas.Restore();
        }
    }
}
