using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>A row in the list of saved games, with the players if they are known. A tap opens the game.</summary>
sealed class StoredGameRow : Pressable, ISurface
{
    const float AvatarSize = 92, SidePadding = Theme.Gap4 + 4;

    public StoredGameRow(Hue hue, string name, IReadOnlyList<PlayerFace> players, Action onRemove)
    {
        Anchor = Anchor.FillMiddle;
        Height = 132;

        var faces = new Row
        {
            Anchor = Anchor.Right, X = -SidePadding - 164, Gap = 10,
            Children = [.. players.Select(player => new Avatar(AvatarSize) { Look = player.Look, Radius = 22 })],
        };
        var texts = new Column
        {
            Anchor = Anchor.FillMiddle,
            Margin = new(SidePadding + 160, 0, SidePadding + 190 + players.Count * (AvatarSize + 10), 0),
            Gap = 2,
            Children =
            [
                new Label
                {
                    Text = name,
                    Anchor = Anchor.FillMiddle,
                    FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left, AllowsTruncation = true,
                },
            ],
        };
        if (players.Count > 0)
        {
            texts.Add(new Label
            {
                Text = string.Join(" · ", players.Select(player => player.Name)),
                Anchor = Anchor.FillMiddle,
                FontSize = Theme.Small, Colour = Theme.Ink2, Align = TextAlign.Left, AllowsTruncation = true,
            });
        }

        // Some parts of the picture are as white as the paper.
        Add(new Box
        {
            Anchor = Anchor.Left, X = SidePadding, Width = 132, Height = AvatarSize,
            Radius = Theme.FieldRadius, Colour = hue.Field,
            Children = [new Sprite("game/" + hue.Id) { Height = 76 }],
        });
        Add(texts);
        Add(faces);
        Add(new Icon("next", 40) { Colour = Theme.Ink2, Anchor = Anchor.Right, X = -SidePadding - 104 });
        Add(new IconButton("trash", ButtonKind.Soft, 84)
        {
            Name = "btn_remove",
            Anchor = Anchor.Right, X = -SidePadding, Y = 4,
            Tapped = onRemove,
        });
    }

    public bool IsPaper => true;

    protected override void OnAppearanceChanged()
    {
        foreach (var child in Children)
            child.Shift = new Vector2(0, -6 * PressProgress);
    }

    protected override void Draw(Painter p)
    {
        p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.PanelLedgeHeight, Theme.PaperLedge);
        p.Box(0, 6 * PressProgress, Size.X, Size.Y, Theme.PanelRadius, Colours.Mix(Theme.Paper, Theme.White, HoverProgress));
        DrawFocus(p, Theme.PanelRadius, Theme.PanelLedgeHeight);
    }
}
