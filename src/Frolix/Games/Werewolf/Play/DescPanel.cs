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
/// The middle of the werewolf table: what happens, what to do, and what one can press. Perhaps with a picture, or above the votes, which
/// stay while the texts change.
/// </summary>
sealed class DescPanel : PaperPanel
{
    const float ButtonHeight = 84, Beside = 330;

    /// <summary>The room inside the padding, which is the same in every window but for its height.</summary>
    const float Inner = 1136 - 2 * 32, LeastHeight = 488 - 2 * 28;

    static readonly float[] Sizes = [Theme.H1 + 16, Theme.H1, 72, Theme.H2, 52, Theme.H3, Theme.Lead, Theme.Body];

    readonly PlayerText first = new() { Active = false }, second = new() { Active = false };
    readonly Row buttons = new() { Gap = Theme.Gap4 };
    readonly Button aux = new(ButtonKind.Soft) { Active = false };
    readonly SurfaceLabel title = new() { FontSize = Theme.H3, Heavy = true };
    Widget? picture;

    public DescPanel()
    {
        Anchor = Anchor.Fill;
        Padding = new(32, 28);
        foreach (var part in (Widget[])[title, Graph, first, second, buttons])
            Add(part);
        Graph.Active = title.Active = false;
        buttons.Add(aux);
        foreach (var part in (Widget[])[first, second, buttons])
            part.Tweens["come"] = [Tween.Fade(part, 0, 1, Motion.Move), Tween.Rise(part, 24)];
    }

    public VoteGraph Graph { get; } = new();

    /// <summary>What the votes are about.</summary>
    public string GraphTitle
    {
        set => title.Key = value;
    }

    /// <summary>The votes are on.</summary>
    public bool ShowsGraph
    {
        get => Graph.Active;
        set
        {
            Graph.Active = value;
            Refresh();
        }
    }

    /// <summary>Says something else, with a few buttons. The votes stay as they are.</summary>
    /// <param name="picture">One that hangs at the left stands beside the text, one at the bottom below it, any other above. Not while the votes are on.</param>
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
        (text.Key, text.Arguments) = (sentence.Key, sentence.Arguments);
    }

    /// <summary>One more thing to do, apart from the choices of the text.</summary>
    public void AddAuxBtn(string key, Action action)
    {
        (aux.Active, aux.Key, aux.Tapped) = (true, key, action);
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

    float PictureHeight => picture!.Height * picture.Zoom;

    /// <summary>Makes the letters as large as there is room for.</summary>
    void Refresh()
    {
        buttons.Active = HasButtons;
        title.Active = Graph.Active && !first.Active;
        // Dark at night, also while it only falls.
        var hue = Theme.HueOf(this);
        var isNight = (hue.Change?.To ?? hue).IsNight;
        foreach (var button in buttons.Children.OfType<Button>())
            if (button.Kind is ButtonKind.Soft or ButtonKind.Ghost)
                button.Kind = isNight ? ButtonKind.Ghost : ButtonKind.Soft;
        // Taller windows have more room than the least.
        var tall = Math.Max(LeastHeight, Size.Y - 2 * Padding.Y);
        if (picture != null)
            (picture.Active, picture.Zoom) = (!Graph.Active, Math.Clamp(tall / LeastHeight, 1, 1.4f));
        first.Align = second.Align = IsBeside ? TextAlign.Left : TextAlign.Centre;
        first.Width = second.Width = Inner - (IsBeside ? Beside * picture!.Zoom + Theme.PanelGap : 0);
        var room = Graph.Active ? HasButtons ? 130 : 150 : tall - (HasButtons ? ButtonHeight + Theme.Gap4 : 0) - (IsAbove ? PictureHeight : 0);
        // What is said at night is for one pair of eyes.
        foreach (var size in Sizes.Where(size => !(Graph.Active || isNight) || size <= Theme.H3))
        {
            (first.FontSize, second.FontSize) = (size, Math.Min(size, Graph.Active ? Theme.Small : size > Theme.H2 ? Theme.H3 : Theme.Lead));
            var one = first.Active ? MeasureChild(first, Inner).Y : 0;
            // Only a single line is that large, and a long name must fit.
            if (one + (second.Active ? MeasureChild(second, Inner).Y : 0) <= room && first.Measure().X <= first.Width + 1 && (size <= Theme.H2 || one < size * 2.1f))
                break;
        }
        Relayout();
    }

    protected override void SizeChanged() => Refresh();

    protected override void ArrangeChildren()
    {
        var area = Size - 2 * Padding;
        float top = area.Y / 2, bottom = -top, middle = 0, width = area.X;
        if (IsBeside)
        {
            PlaceChild(picture!, new Vector2((Beside * picture!.Zoom - area.X) / 2, 0), new Vector2(Beside, 420));
            width -= Beside * picture.Zoom + Theme.PanelGap;
            middle = (Beside * picture.Zoom + Theme.PanelGap) / 2;
        }
        if (buttons.Active)
        {
            buttons.Justify = IsBeside ? 0 : .5f;
            PlaceChild(buttons, new Vector2(middle, bottom + ButtonHeight / 2 + 4), new Vector2(width, ButtonHeight));
            bottom += ButtonHeight + Theme.Gap4;
        }
        float one = first.Active ? MeasureChild(first, width).Y : 0, two = second.Active ? MeasureChild(second, width).Y : 0;
        if (Graph.Active)
        {
            Put(title, title.Active ? 64 : 0);
            Put(first, one);
            Put(second, two);
            top -= Theme.Gap2;
            PlaceChild(Graph, new Vector2(0, (top + bottom) / 2), new Vector2(area.X, top - bottom));
            return;
        }
        if (IsAbove)
        {
            top -= Math.Max(0, (top - bottom - PictureHeight - one - two) / 2);
            var isBelow = picture!.Anchor == Anchor.Bottom;
            PlaceChild(picture, new Vector2(0, top - PictureHeight / 2 - (isBelow ? one + two + Theme.Gap3 : 0)), new Vector2(area.X / picture.Zoom, picture.Height));
            top -= isBelow ? 0 : PictureHeight;
        }
        else
            top -= (top - bottom - one - two) / 2;
        Put(first, one);
        Put(second, two);

        void Put(Widget text, float height)
        {
            PlaceChild(text, new Vector2(middle, top - height / 2), new Vector2(width, height));
            top -= height;
        }
    }
}
