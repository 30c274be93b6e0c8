using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Undercover;

/// <summary>All players of one role, with their word. Undercover players and the blank step forward into the light.</summary>
sealed class ResultGroup : PaperPanel
{
    readonly HugeLabel word = new() { MaxFontSize = Theme.H2 + 8, MaxLines = 1, Anchor = Anchor.FillTop, Y = -64, Height = 98 };

    /// <summary>With more players in the game, the names are beside the pictures.</summary>
    const int MaxPortraits = 9;

    static readonly Vector2 PortraitSize = new(320, 394), ListTileSize = new(380, 96), UnmaskedSize = new(420, 480);

    readonly PlayerGrid players;
    bool hasWon;

    public ResultGroup(CoverGame.Role role, string key)
    {
        Role = role;
        Anchor = Anchor.FillLeft;
        Width = 300;
        Bleed = new Edges(12);
        word.Colour = IsUndercoverSide ? Theme.White : Theme.Game("undercover").Field;

        Add(new Row
        {
            Anchor = Anchor.Top, Gap = Theme.Gap3,
            Children =
            [
                new RoleSign(role, 60),
                new Label(key) { FontSize = Theme.H3, Heavy = true, Colour = IsUndercoverSide ? Theme.White : Theme.Ink },
            ],
        });
        Add(word);
        Add(players = new PlayerGrid { Gap = IsUndercoverSide ? 0 : Theme.Gap3 });
        players.Margin = new Edges(0, role == CoverGame.Role.White ? 84 : 174, 0, 0);
    }

    public CoverGame.Role Role { get; }

    bool IsUndercoverSide => Role != CoverGame.Role.Normal;

    /// <param name="delay">Seconds until the first player steps forward.</param>
    public void StepForward(float delay)
    {
        foreach (var player in players.Children.OfType<UnmaskedPlayer>())
        {
            delay += .13f;
            player.StepForward(delay, hasWon);
        }
    }

    /// <param name="playerCount">The number of players on all sides.</param>
    public void Fill(IEnumerable<PlayerFace> members, int playerCount, string word, bool hasWon)
    {
        SetAndRedraw(ref this.hasWon, hasWon);
        this.word.Text = Role == CoverGame.Role.White ? "" : $"《{word}》";
        players.Clear();
        foreach (var player in members)
            players.Add(IsUndercoverSide ? new UnmaskedPlayer(player) : new Portrait(player));

        players.IsList = !IsUndercoverSide && playerCount > MaxPortraits && players.Children.Count > 2;
        players.MaxTileSize = IsUndercoverSide ? UnmaskedSize
            : players.IsList ? ListTileSize
            : PortraitSize;
        players.MaxAspectRatio = players.MaxTileSize.X / players.MaxTileSize.Y;
        Grow = IsUndercoverSide ? 1 + players.Children.Count : Math.Clamp(players.Children.Count, 2, MaxPortraits);
    }

    protected override void Draw(Painter p)
    {
        if (hasWon)
            p.Box(-10, -10, Size.X + 20, Size.Y + 20, Theme.PanelRadius + 10, Theme.Yolk);
        if (!IsUndercoverSide)
        {
            base.Draw(p);
            return;
        }

        var hue = Theme.HueOf(this);
        p.DrawCached($"unmasked {hue.Id}", Size.X, Size.Y, inner =>
        {
            inner.ClipRound(SKRect.Create(Size.X, Size.Y), Theme.PanelRadius);
            inner.Box(0, 0, Size.X, Size.Y, 0, hue.Deep);
            inner.Glow(Size.X / 2, Size.Y * .6f, Size.Y * .7f, hue.Bright, .5f);
        });
    }
}
