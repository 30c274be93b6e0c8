using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Online;

/// <summary>A card for each of the host's choices.</summary>
public sealed class ChoiceCards : Widget
{
    const float Gap = Theme.PanelGap;

    public ChoiceCards(IEnumerable<SettingChoice> choices)
    {
        Anchor = Anchor.Fill;
        foreach (var choice in choices)
            Add(new ChoiceCard(choice));
    }

    /// <summary>The maximum number of cards in a row.</summary>
    public int MaxColumns { get; init; } = 2;

    protected override bool IsDrawn => false;

    /// <param name="canChoose">Whether the player can change the answers.</param>
    public void Show(Wolf.Settings settings, bool canChoose)
    {
        foreach (var card in Children.OfType<ChoiceCard>())
            card.Show(settings, canChoose);
    }

    protected override void ArrangeChildren()
    {
        var columns = Math.Min(MaxColumns, Children.Count);
        var rows = (Children.Count + columns - 1) / columns;
        var size = new Vector2((Size.X - Gap * (columns - 1)) / columns, (Size.Y - Gap * (rows - 1)) / rows);
        for (var i = 0; i < Children.Count; i++)
        {
            var corner = new Vector2(i % columns, -(i / columns)) * (size + new Vector2(Gap)) + new Vector2(-Size.X, Size.Y) / 2;
            PlaceChild((Widget)Children[i], corner + new Vector2(size.X, -size.Y) / 2, size);
        }
    }
}

/// <summary>A question, a picture of the answer, and the answers to choose from.</summary>
sealed class ChoiceCard : PaperPanel
{
    readonly SettingChoice choice;
    readonly Segments segments;
    readonly AnswerPill answer = new() { Anchor = Anchor.Bottom, Y = 8 };
    readonly SettingPicture? picture;

    public ChoiceCard(SettingChoice choice)
    {
        this.choice = choice;
        Add(new Label(choice.Key)
        {
            Anchor = Anchor.FillTop,
            FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left,
            Y = 10,
        });
        if (choice.DescriptionKey.Length > 0)
        {
            Add(new Label(choice.DescriptionKey)
            {
                Anchor = Anchor.FillTop,
                FontSize = Theme.Small, Colour = Theme.Ink2, Align = TextAlign.Left,
                Y = -50,
            });
        }
        if (choice.InfoKey.Length > 0)
        {
            Add(new IconButton("help", ButtonKind.Soft, 56)
            {
                Anchor = Anchor.TopRight,
                Tapped = () => user.dialog.Show(user.loc(choice.InfoKey), null),
            });
        }

        if (choice.CreatePicture != null)
        {
            picture = choice.CreatePicture();
            Add(new Panel { Margin = new Edges(0, choice.DescriptionKey.Length > 0 ? 98 : 70, 0, 106), Children = [picture] });
        }

        Add(segments = new Segments([.. choice.Values.Select(v => v.Key)])
        {
            Anchor = Anchor.FillBottom, Height = 88,
            Changed = Choose,
        });
        for (var i = 0; i < choice.Values.Count; i++)
            ((Label)segments.Children[i]).Arguments = [choice.Values[i].Argument];
        Add(answer);
    }

    public void Show(Wolf.Settings settings, bool canChoose)
    {
        segments.Selected = choice.SelectedIndexFor(settings);
        segments.Active = canChoose;
        choice.Show(answer.Label, settings);
        answer.Active = !canChoose && answer.Label.Text.Length > 0;
        for (var i = 0; i < choice.Values.Count; i++)
            segments.Children[i].Alpha = choice.Values[i].Fits?.Invoke(settings) == false ? .4f : 1;
        picture?.Show(settings);
    }

    /// <summary>Applies the player's choice, unless another player has become the host in the meantime.</summary>
    void Choose(int index)
    {
        var room = user.room;
        if (!room.isHost || choice.Values[index].Fits?.Invoke(room.settings) == false)
        {
            segments.Selected = choice.SelectedIndexFor(room.settings);
            Motion.Shake(segments);
            return;
        }
        choice.Set(room.settings, choice.Values[index].Value);
        room.UploadSettings(room.settings);
    }
}
