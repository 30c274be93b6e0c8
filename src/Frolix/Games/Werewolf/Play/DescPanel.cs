using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>A text key with the arguments for "$1", "$2" and so on. Players are shown as tags.</summary>
sealed record Sentence(string Key, params object?[] Arguments)
{
    public static implicit operator Sentence(string key) => new(key);

    /// <summary>The text with names instead of tags.</summary>
    public string PlainText => user.loc(Key, [.. Arguments.Select(a => a switch
    {
        PlayerFace player => player.Name,
        IEnumerable<PlayerFace> players => string.Join(", ", players.Select(player => player.Name)),
        _ => a,
    })]);
}

/// <summary>
/// The panel in the middle of the werewolf table.
/// It shows texts, buttons, and sometimes a picture or votes. The votes stay while the texts change.
/// </summary>
sealed class DescPanel : PaperPanel
{
    const float ButtonHeight = 100, SingleButtonWidth = 400, SidePictureWidth = 330;

    /// <summary>The height of the area for which the pictures were designed.</summary>
    const float PictureAreaHeight = 420;

    /// <summary>The maximum height of the texts while votes are shown.</summary>
    const float MaxTextHeightWithGraph = 160;

    static readonly float[] FontSizes = [Theme.H1 + 16, Theme.H1, 72, Theme.H2, 52, Theme.H3, Theme.Lead, Theme.Body];

    readonly PlayerText firstText = new() { Active = false };
    readonly PlayerText secondText = new() { Active = false };
    readonly BtnLayout buttons = new();
    readonly Button aux = new(ButtonKind.Soft) { Active = false };
    readonly SurfaceLabel graphTitle = new("wolf_txt_graph_vote") { FontSize = Theme.H3, Heavy = true };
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

    /// <summary>Whether votes are shown, if there are any.</summary>
    public bool ShowsGraph
    {
        get => showsGraph;
        set
        {
            showsGraph = value;
            Refresh();
        }
    }

    /// <summary>Replaces the texts, the buttons and the picture. The votes stay.</summary>
    /// <param name="picture">
    /// Its anchor decides its place: Left is beside the text, Bottom below it, and all others are above it.
    /// While votes are shown, only a picture with Left is visible.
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

    /// <summary>Replaces the players in the last text.</summary>
    public void ShowPlayers(PlayerFace[] players, bool animate)
    {
        var text = secondText.Active ? secondText : firstText;
        if (text.Arguments is [PlayerFace[] shown] && shown.SequenceEqual(players))
            return;
        text.Arguments = [players];
        Refresh();
        if (animate)
            text.Tweens.Play("come");
    }

    /// <summary>Shows a button for an action that isn't one of the text's choices, such as skipping.</summary>
    public void AddAuxBtn(string key, Action action)
    {
        aux.Active = true;
        aux.Key = key;
        aux.Tapped = action;
        // A sound would reveal that a player is awake.
        aux.Silent = WolfPlayingComponent.IsNight;
        Refresh();
    }

    public void HideAuxBtn()
    {
        aux.Active = false;
        Refresh();
    }

    /// <summary>Hides all buttons. The text stays.</summary>
    public void HideButtons()
    {
        foreach (var button in buttons.Children)
            button.Active = false;
        Refresh();
    }

    bool HasButtons => buttons.Children.Any(b => b.Active);

    bool HasPictureAtLeft => picture is { Active: true, Anchor: Anchor.Left };

    bool HasPictureAboveOrBelow => picture is { Active: true, Anchor: not Anchor.Left };

    /// <summary>The width that a picture at the left takes from the text.</summary>
    float WidthTakenByPicture => HasPictureAtLeft ? SidePictureWidth * picture!.Zoom + Theme.PanelGap : 0;

    float PictureHeight => picture!.Height * picture.Zoom;

    /// <summary>Updates the layout and chooses the largest font size that fits.</summary>
    void Refresh()
    {
        buttons.Active = HasButtons;
        Graph.Active = showsGraph && !Graph.IsEmpty;
        graphTitle.Active = Graph.Active && !firstText.Active;

        // While night is falling, the panel already looks as it does at night.
        var hue = Theme.HueOf(this);
        var isNight = (hue.Transition?.To ?? hue).IsNight;
        // A single button is wider, so that it can be seen from across the table.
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
            // Other pictures adapt to the width themselves.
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
        // At night, the text is for one player and not for the whole table, so it can be smaller.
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
            // Large sizes are only for a single line, or for two lines beside a picture. A long name must always fit.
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
        {
            PlaceChild(
                picture!,
                new Vector2((SidePictureWidth * picture!.Zoom - area.X) / 2, 0),
                new Vector2(SidePictureWidth, PictureAreaHeight));
        }
        if (Graph.Active)
            ArrangeGraph(area.X - WidthTakenByPicture, area.Y, WidthTakenByPicture / 2);
        else
            ArrangeTexts(area.X - WidthTakenByPicture, area.Y, WidthTakenByPicture / 2);
    }

    /// <summary>Places the votes below the texts, and the buttons to the right of the texts.</summary>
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
        PlaceChild(
            buttons,
            new Vector2(centreX + (width - buttonsWidth + Theme.Gap4) / 2, top - textHeight / 2),
            new Vector2(buttonsWidth - Theme.Gap4, 84));
        PlaceChild(
            firstText,
            new Vector2(centreX - buttonsWidth / 2, top - (textHeight - secondHeight) / 2),
            new Vector2(width - buttonsWidth, firstHeight));
        PlaceChild(
            secondText,
            new Vector2(centreX - buttonsWidth / 2, top - (textHeight + firstHeight) / 2),
            new Vector2(width - buttonsWidth, secondHeight));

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
