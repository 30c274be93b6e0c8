using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>A text of the table and who or what stands for its "$1" and so on; players become tags.</summary>
sealed record Sentence(string Key, params object?[] Arguments)
{
    public static implicit operator Sentence(string key) => new(key);

    /// <summary>With names in place of the tags.</summary>
    public string Plain => user.loc(Key, [.. Arguments.Select(a => a switch
    {
        PlayerFace player => player.Name,
        IEnumerable<PlayerFace> players => string.Join(", ", players.Select(player => player.Name)),
        _ => a,
    })]);
}

/// <summary>
/// The middle of the werewolf table: what happens, what to do, and what one can press.
/// Perhaps with a picture, or above the votes, which stay while the texts change.
/// </summary>
sealed class DescPanel : PaperPanel
{
    const float ButtonHeight = 100, OnlyButton = 400, Beside = 330;

    /// <summary>How high a picture's room is for which it was drawn.</summary>
    const float PictureRoom = 420;

    /// <summary>What texts take at most from the room of the votes.</summary>
    const float GraphTexts = 160;

    static readonly float[] Sizes = [Theme.H1 + 16, Theme.H1, 72, Theme.H2, 52, Theme.H3, Theme.Lead, Theme.Body];

    readonly PlayerText first = new() { Active = false };
    readonly PlayerText second = new() { Active = false };
    readonly BtnLayout buttons = new();
    readonly Button aux = new(ButtonKind.Soft) { Active = false };
    readonly SurfaceLabel title = new() { FontSize = Theme.H3, Heavy = true };
    Widget? picture;
    bool showsGraph;

    public DescPanel()
    {
        Anchor = Anchor.Fill;
        Padding = new(32, 24);
        foreach (var part in (Widget[])[title, Graph, first, second, buttons])
            Add(part);

        Graph.Active = title.Active = false;
        Graph.Changed = Refresh;
        buttons.Add(aux);

        foreach (var part in (Widget[])[first, second, buttons])
            part.Tweens["come"] = [Tween.Fade(part, 0, 1, Motion.Move), Tween.Rise(part, 24)];
    }

    public VoteGraph Graph { get; } = new() { MayBeBrief = true, Largest = 2.2f };

    /// <summary>What the votes are about.</summary>
    public string GraphTitle
    {
        set => title.Key = value;
    }

    /// <summary>The votes are on, as soon as there are any.</summary>
    public bool ShowsGraph
    {
        get => showsGraph;
        set
        {
            showsGraph = value;
            Refresh();
        }
    }

    /// <summary>Says something else, with a few buttons. The votes stay as they are.</summary>
    /// <param name="picture">
    /// One that hangs at the left stands beside the text, one at the bottom below it, any other above.
    /// Only the first of them while the votes are on.
    /// </param>
    public void Compose(Sentence one, Sentence two, IReadOnlyList<Widget> choices, Widget? picture)
    {
        Say(first, one);
        Say(second, two);

        foreach (var old in buttons.Children.Where(b => b != aux).ToArray())
            old.Destroy();
        for (var i = 0; i < choices.Count; i++)
            buttons.Insert(i, choices[i]);

        this.picture?.Destroy();
        this.picture = picture;
        if (picture != null)
            Add(picture);

        Refresh();
        if (Scene == null)
            return;
        foreach (var part in (Widget[])[first, second, buttons])
            part.Tweens.Play("come");
    }

    static void Say(PlayerText text, Sentence sentence)
    {
        text.Active = sentence.Key.Length > 0;
        text.Key = sentence.Key;
        text.Arguments = sentence.Arguments;
    }

    /// <summary>Says now whom the text is about.</summary>
    public void Reveal(PlayerFace[] players)
    {
        first.Arguments = [players];
        Refresh();
        first.Tweens.Play("come");
    }

    /// <summary>One more thing to do, apart from the choices of the text.</summary>
    public void AddAuxBtn(string key, Action action)
    {
        aux.Active = true;
        aux.Key = key;
        aux.Tapped = action;
        Refresh();
    }

    public void HideAuxBtn()
    {
        aux.Active = false;
        Refresh();
    }

    /// <summary>There is nothing left to press; the text stays.</summary>
    public void HideButtons()
    {
        foreach (var button in buttons.Children)
            button.Active = false;
        Refresh();
    }

    bool HasButtons => buttons.Children.Any(b => b.Active);

    bool IsBeside => picture is { Active: true, Anchor: Anchor.Left };

    bool IsAbove => picture is { Active: true, Anchor: not Anchor.Left };

    /// <summary>What a picture at the left takes from the rest.</summary>
    float PictureWidth => IsBeside ? Beside * picture!.Zoom + Theme.PanelGap : 0;

    float PictureHeight => picture!.Height * picture.Zoom;

    /// <summary>Makes the letters as large as there is room for.</summary>
    void Refresh()
    {
        buttons.Active = HasButtons;
        Graph.Active = showsGraph && !Graph.IsEmpty;
        title.Active = Graph.Active && !first.Active;

        // Dark at night, also while it only falls.
        var hue = Theme.HueOf(this);
        var isNight = (hue.Change?.To ?? hue).IsNight;
        // Alone it must be seen from across the table.
        buttons.minWidth = buttons.Children.Count(b => b.Active) == 1 ? OnlyButton : 0;
        foreach (var button in buttons.Children.OfType<Button>())
        {
            button.Height = Graph.Active ? 84 : ButtonHeight;
            if (button.Kind is ButtonKind.Soft or ButtonKind.Ghost)
                button.Kind = isNight ? ButtonKind.Ghost : ButtonKind.Soft;
        }

        var area = Size - 2 * Padding;
        if (area.X <= 0)
            return;
        if (picture != null)
        {
            picture.Active = !Graph.Active || picture.Anchor == Anchor.Left;
            picture.Zoom = Math.Clamp(area.Y / PictureRoom, .9f, Graph.Active ? 1.1f : 1.4f);
            // Others fit themselves into the width.
            if (picture is Row or SkyPicture)
                picture.Zoom = Math.Min(picture.Zoom, area.X / picture.Measure().X);
        }

        Graph.IsLeft = IsBeside;
        first.Align = second.Align = IsBeside ? TextAlign.Left : TextAlign.Centre;
        var width = area.X - PictureWidth - (Graph.Active && HasButtons ? buttons.Measure().X + Theme.Gap4 : 0);
        first.Width = second.Width = width;

        var room = Graph.Active
            ? GraphTexts
            : area.Y - (HasButtons ? ButtonHeight + Theme.Gap4 : 0) - (IsAbove ? PictureHeight + Theme.Gap3 : 0);
        // What is said at night is for one pair of eyes.
        var largest = Graph.Active && IsBeside ? 52
            : Graph.Active ? Theme.H3
            : isNight ? 72
            : Sizes[0];
        foreach (var size in Sizes.Where(size => size <= largest))
        {
            var largestSecond = Graph.Active ? Theme.Body
                : size >= Theme.H2 ? Theme.H3
                : Theme.Lead;
            first.FontSize = size;
            second.FontSize = Math.Min(size, largestSecond);

            var one = first.Active ? MeasureChild(first, width).Y : 0;
            var two = second.Active ? MeasureChild(second, width).Y : 0;
            // Only a single line is that large, or two beside a picture, and a long name must fit.
            if (one + two <= room
                && first.Measure().X <= width + 1
                && (size <= Theme.H2 || one < size * 2.1f || IsBeside && size <= 72))
            {
                break;
            }
        }
        Relayout();
    }

    protected override void SizeChanged() => Refresh();

    protected override void ArrangeChildren()
    {
        var area = Size - 2 * Padding;
        if (IsBeside)
            PlaceChild(picture!, new Vector2((Beside * picture!.Zoom - area.X) / 2, 0), new Vector2(Beside, PictureRoom));
        if (Graph.Active)
            ArrangeGraph(area.X - PictureWidth, area.Y, PictureWidth / 2);
        else
            ArrangeTexts(area.X - PictureWidth, area.Y, PictureWidth / 2);
    }

    /// <summary>The texts with their buttons at the right, and the votes below.</summary>
    void ArrangeGraph(float width, float height, float middle)
    {
        var beside = buttons.Active ? buttons.Measure().X + Theme.Gap4 : 0;
        var one = first.Active ? MeasureChild(first, first.Width).Y : 0;
        var two = second.Active ? MeasureChild(second, second.Width).Y : 0;
        var high = Math.Max(buttons.Active ? 84 : 0, one + two);
        if (title.Active)
            high = 64;
        var top = height / 2;

        PlaceChild(title, new Vector2(middle, top - high / 2), new Vector2(width, high));
        PlaceChild(buttons, new Vector2(middle + (width - beside + Theme.Gap4) / 2, top - high / 2), new Vector2(beside - Theme.Gap4, 84));
        PlaceChild(first, new Vector2(middle - beside / 2, top - (high - two) / 2), new Vector2(width - beside, one));
        PlaceChild(second, new Vector2(middle - beside / 2, top - (high + one) / 2), new Vector2(width - beside, two));

        high += Theme.Gap2;
        PlaceChild(Graph, new Vector2(middle, -high / 2), new Vector2(width, height - high));
    }

    void ArrangeTexts(float width, float height, float middle)
    {
        float top = height / 2, bottom = -top;
        if (buttons.Active)
        {
            buttons.alignment = IsBeside ? BtnLayout.Alignment.Left : BtnLayout.Alignment.Center;
            PlaceChild(buttons, new Vector2(middle, bottom + ButtonHeight / 2 + 4), new Vector2(width, ButtonHeight));
            bottom += ButtonHeight + Theme.Gap4;
        }

        var one = first.Active ? MeasureChild(first, width).Y : 0;
        var two = second.Active ? MeasureChild(second, width).Y : 0;
        if (IsAbove)
        {
            top -= Math.Max(0, (top - bottom - PictureHeight - Theme.Gap3 - one - two) / 2);
            var isBelow = picture!.Anchor == Anchor.Bottom;
            PlaceChild(
                picture,
                new Vector2(0, top - PictureHeight / 2 - (isBelow ? one + two + Theme.Gap3 : 0)),
                new Vector2(width / picture.Zoom, picture.Height));
            top -= isBelow ? 0 : PictureHeight + Theme.Gap3;
        }
        else
        {
            top -= (top - bottom - one - two) / 2;
        }
        Put(first, one);
        Put(second, two);

        void Put(Widget text, float height)
        {
            PlaceChild(text, new Vector2(middle, top - height / 2), new Vector2(width, height));
            top -= height;
        }
    }
}
