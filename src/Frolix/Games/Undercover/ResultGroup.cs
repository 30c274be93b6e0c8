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

    public void Fill(IReadOnlyList<CoverGame.Player> all, bool won)
    {
        Show(ref this.won, won);
        word.Text = Role == CoverGame.Role.White ? "" : $"《{CoverGame.Instance!.GetWord(Role)}》";
        players.Clear();
        foreach (var player in all.Where(p => p.role == Role))
            players.Add(new Portrait(player));
        players.IsList = all.Count > MostPortraits && players.Children.Count > 2;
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

    sealed class Portrait : Widget
    {
        readonly Avatar picture = new();
        readonly Label name;

        public Portrait(CoverGame.Player player)
        {
            picture.Wear(player);
            Add(picture);
            Add(name = new Label { Text = player.s_name, Heavy = true, Colour = Theme.Ink, MayBeCut = true });
        }

        protected override bool IsDrawn => false;

        protected override void ArrangeChildren()
        {
            var isLying = Size.X > Size.Y;
            var side = Math.Min(Size.X, Size.Y);
            var rest = isLying ? Size - new Vector2(side + Theme.Gap3, 0) : Size with { Y = Size.Y - side };
            // A long name shrinks, but never below what can be read.
            name.FontSize = Math.Clamp(rest.Y * .7f, Theme.Body + 1, isLying ? Theme.Lead : Theme.H2);
            name.Align = isLying ? TextAlign.Left : TextAlign.Centre;
            PlaceChild(picture, new Vector2(side - Size.X, Size.Y - side) / 2, new Vector2(side));
            PlaceChild(name, new Vector2(Size.X - rest.X, rest.Y - Size.Y) / 2, rest);
        }
    }
}
