using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>Everybody of one role, with the word that they had.</summary>
sealed class ResultGroup : PaperPanel
{
    readonly Label word = new() { FontSize = Theme.H2 + 8, Heavy = true, Colour = Theme.Game("undercover").Field, Anchor = Anchor.FillTop, Y = -64 };
    /// <summary>In a larger round, the picture stands beside the name.</summary>
    const int MostPortraits = 9;

    static readonly Vector2 Upright = new(320, 394), Lying = new(380, 96);

    readonly PlayerBoard players = new() { Gap = Theme.Gap3 };
    bool won;

    public ResultGroup(CoverGame.Role role, string key)
    {
        Role = role;
        Anchor = Anchor.FillLeft;
        Width = 300;
        Bleed = new Edges(12);
        Add(new Row { Anchor = Anchor.Top, Gap = Theme.Gap3, Children = [new RoleSign(role, 60), new Label(key) { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink }] });
        Add(word);
        Add(players);
        players.Margin = new Edges(0, role == CoverGame.Role.White ? 84 : 174, 0, 0);
    }

    public CoverGame.Role Role { get; }

    /// <param name="all">How many played, on all sides.</param>
    public void Fill(IEnumerable<PlayerFace> members, int all, string word, bool won)
    {
        Show(ref this.won, won);
        this.word.Text = Role == CoverGame.Role.White ? "" : $"《{word}》";
        players.Clear();
        foreach (var player in members)
            players.Add(new Portrait(player));
        players.IsList = all > MostPortraits && players.Children.Count > 2;
        players.Tile = players.IsList ? Lying : Upright;
        players.Widest = players.Tile.X / players.Tile.Y;
        Grow = Math.Max(2, players.Children.Count);
    }

    protected override void Draw(Painter p)
    {
        if (won)
            p.Box(-10, -10, Size.X + 20, Size.Y + 20, Theme.PanelRadius + 10, Theme.Yolk);
        base.Draw(p);
    }
}
