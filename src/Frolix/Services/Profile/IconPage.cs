using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Services;

/// <summary>Lets the user choose an animal's head, clothes and background.</summary>
sealed class IconPage : ProfilePage
{
    readonly Avatar preview = new()
    {
        Radius = Theme.PanelRadius - 4,
        Anchor = Anchor.Fill, Width = float.NaN, Height = float.NaN,
    };
    readonly PartPanel heads, bodies, backgrounds;

    /// <param name="onChosen">Called with the new look.</param>
    public IconPage(AvatarLook look, Action<AvatarLook> onChosen)
    {
        preview.Look = look;
        string[] animals = [.. AvatarLook.Heads.Select(animal => animal.Name)];
        heads = new PartPanel("Profile_icon_head", animals, 10, look.Head, PaintHead) { Height = 312 };
        bodies = new PartPanel("Profile_icon_body", AvatarLook.Bodies, 8, look.Body, PaintBody) { Height = 328 };
        backgrounds = new PartPanel("Profile_icon_bg", AvatarLook.Backs, 8, look.Back, PaintBackground) { Height = 150 };
        foreach (var panel in (PartPanel[])[heads, bodies, backgrounds])
            panel.Changed = UpdatePreview;

        Top = new TopBar("Profile_icon_title") { BackTapped = Close };
        Counter = new Counter
        {
            Children =
            [
                new PrimaryButton("confirm", "check")
                {
                    Anchor = Anchor.Right, Width = 414, Height = 112,
                    Tapped = () =>
                    {
                        Close();
                        onChosen(preview.Look);
                    },
                },
            ],
        };
        Glow = new(-700, 560);
        Content =
        [
            new PaperPanel { Anchor = Anchor.Left, Width = 584, Height = 822, Children = [preview] },
            new Column
            {
                Anchor = Anchor.FillMiddle, Margin = new Edges(584 + Theme.Gap5, 0, 0, 0), Gap = 16,
                Children = [heads, bodies, backgrounds],
            },
        ];

        static void PaintHead(Painter p, int i, SKRect area) =>
            p.Art(new AvatarLook(i, 0, 0).HeadImage, SKRect.Inflate(Square(area), -5, -5), AvatarLook.HeadPart);

        static void PaintBody(Painter p, int i, SKRect area) => p.Art(
            new AvatarLook(0, i, 0).BodyImage,
            new SKRect(area.MidX - area.Height * .9f, 6, area.MidX + area.Height * .9f, area.Bottom),
            SKRect.Create(16, 132, 208, 106));

        static void PaintBackground(Painter p, int i, SKRect area) =>
            p.Art(new AvatarLook(0, 0, i).BackImage, SKRect.Create(0, 0, area.Width, area.Width));
    }

    void UpdatePreview() => preview.Look = new AvatarLook(heads.Selected, bodies.Selected, backgrounds.Selected);

    static SKRect Square(SKRect area)
    {
        var side = Math.Min(area.Width, area.Height);
        return SKRect.Create(area.MidX - side / 2, area.MidY - side / 2, side, side);
    }
}

/// <summary>All choices for one part of the avatar, with buttons for the previous and the next one.</summary>
sealed class PartPanel : PaperPanel
{
    const float CaptionWidth = 164;
    readonly PartTile[] tiles;

    public PartPanel(string key, IReadOnlyList<string> names, int columns, int selected, Action<Painter, int, SKRect> paint)
    {
        Anchor = Anchor.FillMiddle;
        Padding = new(24);
        tiles =
        [
            .. names.Select((name, i) => new PartTile((p, area) => paint(p, i, area))
            {
                Name = name,
                Tapped = () => Choose(i),
            }),
        ];

        Add(new Column
        {
            Anchor = Anchor.Left, Width = CaptionWidth, Gap = Theme.Gap2,
            Children =
            [
                new Label(key) { FontSize = Theme.Body, Heavy = true, Colour = Theme.Ink, Width = CaptionWidth },
                new Row
                {
                    Gap = Theme.Gap2,
                    Children =
                    [
                        new IconButton("back", ButtonKind.Soft, 60) { Tapped = () => Choose(Selected - 1) },
                        new IconButton("next", ButtonKind.Soft, 60) { Tapped = () => Choose(Selected + 1) },
                    ],
                },
            ],
        });
        Add(new PartGrid(tiles, columns) { Anchor = Anchor.Fill, Margin = new Edges(CaptionWidth + 24, 0, 0, 0) });
        Choose(selected);
    }

    public Action? Changed { get; set; }

    public int Selected { get; private set; }

    /// <summary>Selects a choice. The first one follows the last one.</summary>
    void Choose(int index)
    {
        tiles[Selected].IsSelected = false;
        Selected = (index % tiles.Length + tiles.Length) % tiles.Length;
        tiles[Selected].IsSelected = true;
        Changed?.Invoke();
    }
}

/// <summary>Arranges tiles so that they fill the whole area.</summary>
sealed class PartGrid : Widget
{
    const float Gap = 12;
    readonly int columns;

    public PartGrid(IEnumerable<PartTile> tiles, int columns)
    {
        this.columns = columns;
        foreach (var tile in tiles)
            Add(tile);
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var rows = (Children.Count + columns - 1) / columns;
        var width = (Size.X - Gap * (columns - 1)) / columns;
        var height = (Size.Y - Gap * (rows - 1)) / rows;
        for (var i = 0; i < Children.Count; i++)
        {
            var x = i % columns * (width + Gap) + width / 2 - Size.X / 2;
            var y = Size.Y / 2 - i / columns * (height + Gap) - height / 2;
            PlaceChild((Widget)Children[i], new(x, y), new(width, height));
        }
    }
}

/// <summary>A tile with the picture of one choice. It is yellow if it is selected.</summary>
sealed class PartTile(Action<Painter, SKRect> paint) : Pressable
{
    bool isSelected;

    public bool IsSelected
    {
        get => isSelected;
        set => SetAndRedraw(ref isSelected, value);
    }

    protected override void Draw(Painter p)
    {
        if (isSelected)
            p.Box(-7, -7, Size.X + 14, Size.Y + 14, Theme.FieldRadius + 7, Theme.Yolk);
        var ground = isSelected ? Theme.Yolk : Theme.Paper2;
        p.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, Colours.Mix(ground, Theme.Ink, .12f * PressProgress + .05f * HoverProgress));

        p.Canvas.Save();
        p.ClipRound(SKRect.Create(Size.X, Size.Y), Theme.FieldRadius);
        paint(p, SKRect.Create(Size.X, Size.Y));
        p.Canvas.Restore();
        DrawFocus(p, Theme.FieldRadius);
    }
}
