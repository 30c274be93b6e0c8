using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Undercover;

/// <summary>Everybody of one role, with the word that they had. Those who were looked for step out into the light.</summary>
sealed class ResultGroup : PaperPanel
{
    readonly HugeLabel word = new() { Most = Theme.H2 + 8, Lines = 1, Anchor = Anchor.FillTop, Y = -64, Height = 98 };

    /// <summary>In a larger round, the picture stands beside the name.</summary>
    const int MostPortraits = 9;

    static readonly Vector2 Upright = new(320, 394), Lying = new(380, 96), Onstage = new(420, 480);

    readonly PlayerBoard players;
    bool won;

    public ResultGroup(CoverGame.Role role, string key)
    {
        Role = role;
        Anchor = Anchor.FillLeft;
        Width = 300;
        Bleed = new Edges(12);
        word.Colour = IsSought ? Theme.White : Theme.Game("undercover").Field;

        Add(new Row
        {
            Anchor = Anchor.Top, Gap = Theme.Gap3,
            Children =
            [
                new RoleSign(role, 60),
                new Label(key) { FontSize = Theme.H3, Heavy = true, Colour = IsSought ? Theme.White : Theme.Ink },
            ],
        });
        Add(word);
        Add(players = new PlayerBoard { Gap = IsSought ? 0 : Theme.Gap3 });
        players.Margin = new Edges(0, role == CoverGame.Role.White ? 84 : 174, 0, 0);
    }

    public CoverGame.Role Role { get; }

    bool IsSought => Role != CoverGame.Role.Normal;

    /// <param name="delay">Seconds until then.</param>
    public void StepForward(float delay)
    {
        foreach (var player in players.Children.OfType<Unmasked>())
        {
            delay += .13f;
            player.StepForward(delay, won);
        }
    }

    /// <param name="all">How many played, on all sides.</param>
    public void Fill(IEnumerable<PlayerFace> members, int all, string word, bool won)
    {
        Show(ref this.won, won);
        this.word.Text = Role == CoverGame.Role.White ? "" : $"《{word}》";
        players.Clear();
        foreach (var player in members)
            players.Add(IsSought ? new Unmasked(player) : new Portrait(player));

        players.IsList = !IsSought && all > MostPortraits && players.Children.Count > 2;
        players.Tile = IsSought ? Onstage
            : players.IsList ? Lying
            : Upright;
        players.Widest = players.Tile.X / players.Tile.Y;
        Grow = IsSought ? 1 + players.Children.Count : Math.Clamp(players.Children.Count, 2, MostPortraits);
    }

    protected override void Draw(Painter p)
    {
        if (won)
            p.Box(-10, -10, Size.X + 20, Size.Y + 20, Theme.PanelRadius + 10, Theme.Yolk);
        if (!IsSought)
        {
            base.Draw(p);
            return;
        }

        var hue = Theme.HueOf(this);
        p.Still($"unmasked {hue.Id}", Size.X, Size.Y, inner =>
        {
            inner.ClipRound(SKRect.Create(Size.X, Size.Y), Theme.PanelRadius);
            inner.Box(0, 0, Size.X, Size.Y, 0, hue.Deep);
            inner.Glow(Size.X / 2, Size.Y * .6f, Size.Y * .7f, hue.Bright, .5f);
        });
    }
}
