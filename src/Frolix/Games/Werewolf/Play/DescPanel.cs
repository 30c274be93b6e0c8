using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>A text of the table and who or what stands for its "$1" and so on; players become tags.</summary>
sealed record Sentence(string Key, params object?[] Arguments)
{
    public static implicit operator Sentence(string key) => new(key);

    /// <summary>With names in place of the tags.</summary>
    public string PlainText => user.loc(Key, [.. Arguments.Select(a => a switch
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
    const float ButtonHeight = 100, SingleButtonWidth = 400, SidePictureWidth = 330;

    /// <summary>How high a picture's room is for which it was drawn.</summary>
    const float PictureAreaHeight = 420;

    /// <summary>What texts take at most from the room of the votes.</summary>
    const float MaxTextHeightWithGraph = 160;

    static readonly float[] FontSizes = [Theme.H1 + 16, Theme.H1, 72, Theme.H2, 52, Theme.H3, Theme.Lead, Theme.Body];

    readonly PlayerText firstText = new() { Active = false };
    readonly PlayerText secondText = new() { Active = false };
    readonly BtnLayout buttons = new();
    readonly Button aux = new(ButtonKind.Soft) { Active = false };
    readonly SurfaceLabel graphTitle = new() { FontSize = Theme.H3, Heavy = true };
    Widget? picture;
    bool showsGraph;

    public DescPanel()
    {
        Anchor = Anchor.Fill;
        Padding = new(32, 24);
        foreach (var part in (Widget[])[graphTitle, Graph, firstText, secondText, buttons])
            Add(part);

        Graph.Active = graphTitle.Active = false;
        Graph.Changed = Refresh;
        buttons.Add(aux);

        foreach (var part in (Widget[])[firstText, secondText, buttons])
            part.Tweens["come"] = [Tween.Fade(part, 0, 1, Motion.Move), Tween.Rise(part, 24)];
    }

    public VoteGraph Graph { get; } = new() { AllowsHidingVoters = true, MaxScale = 2.2f };

    /// <summary>What the votes are about.</summary>
    public string GraphTitle
    {
        set => graphTitle.Key = value;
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
        SetText(firstText, one);
        SetText(secondText, two);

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
        foreach (var part in (Widget[])[firstText, secondText, buttons])
            part.Tweens.Play("come");
    }

    static void SetText(PlayerText text, Sentence sentence)
    {
        text.Active = sentence.Key.Length > 0;
        text.Key = sentence.Key;
        text.Arguments = sentence.Arguments;
    }

    /// <summary>Says now whom the text is about.</summary>
    public void ShowPlayers(PlayerFace[] players)
    {
        firstText.Arguments = [players];
        Refresh();
        firstText.Tweens.Play("come");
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

    bool HasPictureAtLeft => picture is { Active: true, Anchor: Anchor.Left };

    bool HasPictureAboveOrBelow => picture is { Active: true, Anchor: not Anchor.Left };

    /// <summary>What a picture at the left takes from the rest.</summary>
    float WidthTakenByPicture => HasPictureAtLeft ? SidePictureWidth * picture!.Zoom + Theme.PanelGap : 0;

    float PictureHeight => picture!.Height * picture.Zoom;

    /// <summary>Makes the letters as large as there is room for.</summary>
    void Refresh()
    {
        buttons.Active = HasButtons;
        Graph.Active = showsGraph && !Graph.IsEmpty;
        graphTitle.Active = Graph.Active && !firstText.Active;

        // Dark at night, also while it only falls.
        var hue = Theme.HueOf(this);
        var isNight = (hue.Transition?.To ?? hue).IsNight;
        // Alone it must be seen from across the table.
        buttons.minWidth = buttons.Children.Count(b => b.Active) == 1 ? SingleButtonWidth : 0;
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
            picture.Zoom = Math.Clamp(area.Y / PictureAreaHeight, .9f, Graph.Active ? 1.1f : 1.4f);
            // Others fit themselves into the width.
            if (picture is Row or SkyPicture)
                picture.Zoom = Math.Min(picture.Zoom, area.X / picture.Measure().X);
        }

        Graph.IsLeftAligned = HasPictureAtLeft;
        firstText.Align = secondText.Align = HasPictureAtLeft ? TextAlign.Left : TextAlign.Centre;
        var width = area.X - WidthTakenByPicture - (Graph.Active && HasButtons ? buttons.Measure().X + Theme.Gap4 : 0);
        firstText.Width = secondText.Width = width;

        var availableHeight = Graph.Active
            ? MaxTextHeightWithGraph
            : area.Y - (HasButtons ? ButtonHeight + Theme.Gap4 : 0) - (HasPictureAboveOrBelow ? PictureHeight + Theme.Gap3 : 0);
        // What is said at night is for one pair of eyes.
        var maxSize = Graph.Active && HasPictureAtLeft ? 52
            : Graph.Active ? Theme.H3
            : isNight ? 72
            : FontSizes[0];
        foreach (var size in FontSizes.Where(size => size <= maxSize))
        {
            var maxSecondSize = Graph.Active ? Theme.Body
                : size >= Theme.H2 ? Theme.H3
                : Theme.Lead;
            firstText.FontSize = size;
            secondText.FontSize = Math.Min(size, maxSecondSize);

            var firstHeight = firstText.Active ? MeasureChild(firstText, width).Y : 0;
            var secondHeight = secondText.Active ? MeasureChild(secondText, width).Y : 0;
            // Only a single line is that large, or two beside a picture, and a long name must fit.
            if (firstHeight + secondHeight <= availableHeight
                && firstText.Measure().X <= width + 1
                && (size <= Theme.H2 || firstHeight < size * 2.1f || HasPictureAtLeft && size <= 72))
            {
                break;
            }
        }
        Relayout();
    }

    protected override void OnSizeChanged() => Refresh();

    protected override void ArrangeChildren()
    {
        var area = Size - 2 * Padding;
        if (HasPictureAtLeft)
            PlaceChild(picture!, new Vector2((SidePictureWidth * picture!.Zoom - area.X) / 2, 0), new Vector2(SidePictureWidth, PictureAreaHeight));
        if (Graph.Active)
            ArrangeGraph(area.X - WidthTakenByPicture, area.Y, WidthTakenByPicture / 2);
        else
            ArrangeTexts(area.X - WidthTakenByPicture, area.Y, WidthTakenByPicture / 2);
    }

    /// <summary>The texts with their buttons at the right, and the votes below.</summary>
    void ArrangeGraph(float width, float height, float centreX)
    {
        var buttonsWidth = buttons.Active ? buttons.Measure().X + Theme.Gap4 : 0;
        var firstHeight = firstText.Active ? MeasureChild(firstText, firstText.Width).Y : 0;
        var secondHeight = secondText.Active ? MeasureChild(secondText, secondText.Width).Y : 0;
        var textHeight = Math.Max(buttons.Active ? 84 : 0, firstHeight + secondHeight);
        if (graphTitle.Active)
            textHeight = 64;
        var top = height / 2;

        PlaceChild(graphTitle, new Vector2(centreX, top - textHeight / 2), new Vector2(width, textHeight));
        PlaceChild(buttons, new Vector2(centreX + (width - buttonsWidth + Theme.Gap4) / 2, top - textHeight / 2), new Vector2(buttonsWidth - Theme.Gap4, 84));
        PlaceChild(firstText, new Vector2(centreX - buttonsWidth / 2, top - (textHeight - secondHeight) / 2), new Vector2(width - buttonsWidth, firstHeight));
        PlaceChild(secondText, new Vector2(centreX - buttonsWidth / 2, top - (textHeight + firstHeight) / 2), new Vector2(width - buttonsWidth, secondHeight));

        textHeight += Theme.Gap2;
        PlaceChild(Graph, new Vector2(centreX, -textHeight / 2), new Vector2(width, height - textHeight));
    }

    void ArrangeTexts(float width, float height, float centreX)
    {
        float top = height / 2, bottom = -top;
        if (buttons.Active)
        {
            buttons.alignment = HasPictureAtLeft ? BtnLayout.Alignment.Left : BtnLayout.Alignment.Center;
            PlaceChild(buttons, new Vector2(centreX, bottom + ButtonHeight / 2 + 4), new Vector2(width, ButtonHeight));
            bottom += ButtonHeight + Theme.Gap4;
        }

        var firstHeight = firstText.Active ? MeasureChild(firstText, width).Y : 0;
        var secondHeight = secondText.Active ? MeasureChild(secondText, width).Y : 0;
        if (HasPictureAboveOrBelow)
        {
            top -= Math.Max(0, (top - bottom - PictureHeight - Theme.Gap3 - firstHeight - secondHeight) / 2);
            var isBelow = picture!.Anchor == Anchor.Bottom;
            PlaceChild(
                picture,
                new Vector2(0, top - PictureHeight / 2 - (isBelow ? firstHeight + secondHeight + Theme.Gap3 : 0)),
                new Vector2(width / picture.Zoom, picture.Height));
            top -= isBelow ? 0 : PictureHeight + Theme.Gap3;
        }
        else
        {
            top -= (top - bottom - firstHeight - secondHeight) / 2;
        }
        PlaceText(firstText, firstHeight);
        PlaceText(secondText, secondHeight);

        void PlaceText(Widget text, float height)
        {
            PlaceChild(text, new Vector2(centreX, top - height / 2), new Vector2(width, height));
            top -= height;
        }
    }
}
