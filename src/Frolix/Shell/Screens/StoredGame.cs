using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>A line of the games that were kept, with its players where they are known. A tap anywhere opens it.</summary>
sealed class StoredGame : Pressable, ISurface
{
    const float Face = 92, Inset = Theme.Gap4 + 4;

    public StoredGame(Hue hue, string name, IReadOnlyList<PlayerFace> players, Action remove)
    {
        Anchor = Anchor.FillMiddle;
        Height = 132;

        var faces = new Row
        {
            Anchor = Anchor.Right, X = -Inset - 164, Gap = 10,
            Children = [.. players.Select(player => new Avatar(Face) { Look = player.Look, Radius = 22 })],
        };
        var texts = new Column
        {
            Anchor = Anchor.FillMiddle, Margin = new(Inset + 160, 0, Inset + 190 + players.Count * (Face + 10), 0),
            Gap = 2,
            Children =
            [
                new Label
                {
                    Text = name,
                    Anchor = Anchor.FillMiddle,
                    FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left, MayBeCut = true,
                },
            ],
        };
        if (players.Count > 0)
        {
            texts.Add(new Label
            {
                Text = string.Join(" · ", players.Select(player => player.Name)),
                Anchor = Anchor.FillMiddle,
                FontSize = Theme.Small, Colour = Theme.Ink2, Align = TextAlign.Left, MayBeCut = true,
            });
        }

        // Some of what the picture shows is as white as the paper.
        Add(new Box
        {
            Anchor = Anchor.Left, X = Inset, Width = 132, Height = Face,
            Radius = Theme.FieldRadius, Colour = hue.Field,
            Children = [new Sprite("game/" + hue.Id) { Height = 76 }],
        });
        Add(texts);
        Add(faces);
        Add(new Icon("next", 40) { Colour = Theme.Ink2, Anchor = Anchor.Right, X = -Inset - 104 });
        Add(new IconButton("trash", ButtonKind.Soft, 84)
        {
            Name = "btn_remove",
            Anchor = Anchor.Right, X = -Inset, Y = 4,
            Tapped = remove,
        });
    }

    public bool IsPaper => true;

    protected override void FaceMoved()
    {
        foreach (var child in Children)
            child.Shift = new Vector2(0, -6 * Pressing);
    }

    protected override void Draw(Painter p)
    {
        p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.PanelLedgeHeight, Theme.PaperLedge);
        p.Box(0, 6 * Pressing, Size.X, Size.Y, Theme.PanelRadius, Colours.Mix(Theme.Paper, Theme.White, Pointing));
        DrawFocus(p, Theme.PanelRadius, Theme.PanelLedgeHeight);
    }
}
