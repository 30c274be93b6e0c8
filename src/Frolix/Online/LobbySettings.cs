using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Online;

/// <summary>Shows a game's settings in its lobby, and the game's picture if there is enough space.</summary>
sealed class LobbySettings : PaperPanel
{
    const float MinPictureHeight = 220, RowHeight = 96, PictureMargin = 14;

    readonly Box background = new() { Radius = Theme.FieldRadius };
    readonly Sprite picture = new();
    readonly List<SettingRow> rows = [];
    OnlineGame game = null!;

    public LobbySettings()
    {
        Padding = new(32, 14);
        Add(background);
        Add(picture);
    }

    public void Init(OnlineGame game)
    {
        this.game = game;
        background.Colour = game.Hue.Field;
        picture.Image = $"game/{game.Art}";

        foreach (var row in rows)
            row.Destroy();
        rows.Clear();
        for (var i = 0; i < game.Choices.Count; i++)
        {
            var choice = game.Choices[i];
            var isLast = i == game.Choices.Count - 1;
            rows.Add(new SettingRow($"{choice.Key}_short", choice.Icon) { HasLine = !isLast });
            Add(rows[i]);
        }
    }

    public void Show(Wolf.Settings settings)
    {
        for (var i = 0; i < rows.Count; i++)
            game.Choices[i].Show(rows[i].Value, settings);
    }

    /// <summary>The maximum useful height. Without it, the picture would become too high.</summary>
    public float MaxHeightFor(float width) => rows.Count * RowHeight + 1.3f * width;

    protected override void ArrangeChildren()
    {
        var area = Size - 2 * Padding;
        var freeHeight = area.Y - rows.Count * RowHeight;
        background.Visible = picture.Visible = freeHeight >= MinPictureHeight;
        var pictureHeight = picture.Visible ? freeHeight : 0;

        var frame = new Vector2(area.X, Math.Max(0, pictureHeight - 2 * PictureMargin));
        var middle = new Vector2(0, (area.Y - pictureHeight) / 2);
        PlaceChild(background, middle, frame);
        var pictureSize = picture.Measure();
        PlaceChild(picture, middle, pictureSize * Math.Min(frame.X / pictureSize.X, frame.Y / pictureSize.Y));

        var height = rows.Count == 0 ? 0 : (area.Y - pictureHeight) / rows.Count;
        for (var i = 0; i < rows.Count; i++)
            PlaceChild(rows[i], new Vector2(0, area.Y / 2 - pictureHeight - (i + .5f) * height), new Vector2(area.X, height));
    }
}

/// <summary>The area below the code in a lobby. In a high window the settings don't fill it.</summary>
sealed class LobbySide : Widget
{
    readonly LobbySettings settings;

    public LobbySide(LobbySettings settings)
    {
        this.settings = settings;
        Anchor = Anchor.FillLeft;
        Add(settings);
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var height = Math.Min(Size.Y, settings.MaxHeightFor(Size.X));
        PlaceChild(settings, new Vector2(0, (Size.Y - height) / 2), new Vector2(Size.X, height));
    }
}
