using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Tiles;

/// <summary>The setting for the time of a turn, with a clock for each answer.</summary>
sealed class TurnTimePanel : PaperPanel
{
    const float HeadHeight = 118, Gap = Theme.Gap4;

    readonly SettingChoice choice;
    readonly Label title, description;
    readonly List<TurnTimeTile> timeTiles = [];
    readonly Sprite clock = new();
    readonly AnswerPill answer = new() { Anchor = Anchor.Bottom };

    public TurnTimePanel(SettingChoice choice)
    {
        this.choice = choice;
        Anchor = Anchor.Fill;
        Add(title = new Label(choice.Key) { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left });
        Add(description = new Label(choice.DescriptionKey) { FontSize = Theme.Small, Colour = Theme.Ink2, Align = TextAlign.Left });

        foreach (var value in choice.Values)
        {
            var time = new TurnTimeTile(value, PictureOf(value.Value)) { Tapped = () => Choose(value.Value) };
            timeTiles.Add(time);
            Add(time);
        }

        Add(clock);
        Add(answer);
    }

    static string PictureOf(int limit) => $"setting/turn_{(limit < 0 ? "none" : limit / 1000)}";

    /// <param name="canChoose">Whether the player can choose an answer. If not, only the current one is shown.</param>
    public void Show(Wolf.Settings settings, bool canChoose)
    {
        foreach (var (i, time) in timeTiles.Index())
        {
            time.IsChosen = i == choice.SelectedIndexFor(settings);
            time.Active = canChoose;
        }
        clock.Active = answer.Active = !canChoose;
        clock.Image = PictureOf(choice.Get(settings));
        choice.Show(answer.Label, settings);
    }

    /// <summary>Sets the time limit, unless another player has become the host in the meantime.</summary>
    void Choose(int limit)
    {
        var room = user.room;
        if (!room.isHost)
            return;
        choice.Set(room.settings, limit);
        room.UploadSettings(room.settings);
    }

    protected override void ArrangeChildren()
    {
        var area = Size - 2 * Padding;
        PlaceChild(title, new Vector2(0, area.Y / 2 - 26), new Vector2(area.X, 64));
        PlaceChild(description, new Vector2(0, area.Y / 2 - 76), new Vector2(area.X, 44));

        var size = new Vector2((area.X + Gap) / timeTiles.Count - Gap, area.Y - HeadHeight);
        for (var i = 0; i < timeTiles.Count; i++)
            PlaceChild(timeTiles[i], new Vector2((i - (timeTiles.Count - 1) / 2f) * (size.X + Gap), -HeadHeight / 2), size);

        var drawn = clock.Measure();
        PlaceChild(clock, new Vector2(0, (answer.Height + Gap - HeadHeight) / 2), drawn * (size.Y - answer.Height - Gap) / drawn.Y);
        PlaceChildByAnchor(answer, area);
    }
}

/// <summary>An answer: a clock and its time.</summary>
sealed class TurnTimeTile : ChoiceTile
{
    readonly Sprite clock;
    readonly Label text = new() { FontSize = Theme.H3, Heavy = true };

    public TurnTimeTile(SettingValue value, string picture)
    {
        FadesAsOne = true;
        Add(clock = new Sprite(picture));
        Add(text);
        text.Key = value.Key;
        text.Arguments = [value.Argument];
        OnAppearanceChanged();
    }

    protected override void OnChosen() => Tween.Pop(clock).Play();

    protected override void ArrangeChildren()
    {
        const float foot = 110;
        var drawn = clock.Measure();
        PlaceChild(clock, new Vector2(0, foot / 2), drawn * Math.Min((Size.X - 64) / drawn.X, (Size.Y - foot - 40) / drawn.Y));
        PlaceChild(text, new Vector2(0, foot / 2 + 12 - Size.Y / 2), new Vector2(Size.X - 24, 70));
    }
}
