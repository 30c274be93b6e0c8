using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>The screen on which the host chooses the categories, the time and the mode.</summary>
sealed class DrawSettingComponent() : OnlineSettingComponent(Drawing.Draw.Online)
{
    /// <summary>Space around the categories, for the rings of those that are selected.</summary>
    const float RingMargin = 14;

    const float CategoriesHeight = 372, PanelPadding = 28, TimeWidth = 850;

    readonly UIGrid grid = new()
    {
        Anchor = Anchor.FillTop, Margin = new Edges(RingMargin, 0), Y = -RingMargin,
        Gap = Theme.Gap4,
    };
    readonly ScrollView scroll = new()
    {
        Margin = new Edges(-RingMargin, 74 - RingMargin, -RingMargin, -PanelPadding),
        Padding = new Edges(RingMargin, RingMargin, RingMargin, PanelPadding),
    };
    readonly Dictionary<string, DrawSettingComponent_Item> d_items = [];
    readonly Label lbl_empty = new("Draw_Setting_cat_desc") { FontSize = Theme.Small, Colour = Theme.RedDeep, Anchor = Anchor.TopRight };

    protected override IReadOnlyList<Widget> CreateContent()
    {
        var choices = Drawing.Draw.Online.Choices;
        scroll.Add(grid);
        return
        [
            new PaperPanel
            {
                Anchor = Anchor.FillTop, Height = CategoriesHeight, Padding = new(Theme.Gap5, PanelPadding),
                Children =
                [
                    new Label("Draw_Setting_cat")
                    {
                        FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink,
                        Anchor = Anchor.TopLeft,
                    },
                    lbl_empty,
                    scroll,
                ],
            },
            new Panel
            {
                Margin = new Edges(0, CategoriesHeight + Theme.PanelGap, 0, 0),
                Children =
                [
                    new ChoiceCards(choices.Take(1)) { Anchor = Anchor.FillLeft, Width = TimeWidth },
                    new ChoiceCards(choices.Skip(1)) { Margin = new Edges(TimeWidth + Theme.PanelGap, 0, 0, 0) },
                ],
            },
        ];
    }

    protected override void addListeners()
    {
        base.addListeners();
        user.draw.OnUpdated += OnUpdated;
    }

    protected override void removeListeners()
    {
        base.removeListeners();
        user.draw.OnUpdated -= OnUpdated;
    }

    public override void Init()
    {
        user.regions.SetDrawEntry(room.settings.locale);
        ShowCategories();
        scroll.ScrollTo(Vector2.Zero, animated: false);
        base.Init();
    }

    /// <summary>Called when newer words have arrived, perhaps with other categories.</summary>
    void OnUpdated()
    {
        if (!IsOpen)
            return;
        ShowCategories();
        Redraw();
    }

    void ShowCategories()
    {
        grid.Clear();
        d_items.Clear();
        var words = user.draw;
        foreach (var key in words.map.Keys.OrderBy(words.OrderOf))
            grid.Add(d_items[key] = new DrawSettingComponent_Item(key, words.GetName(key)) { Tapped = () => OnClickItem(key) });

        // More than two rows are lower, so that a part of the third row is visible.
        (grid.Columns, grid.CellSize) = d_items.Count switch
        {
            <= 12 => (6, new Vector2(324, 108)),
            <= 14 => (7, new Vector2(276, 108)),
            _ => (7, new Vector2(276, 88)),
        };
    }

    protected override void ShowSettings()
    {
        foreach (var (key, item) in d_items)
        {
            item.Select(room.settings.categories.Contains(key));
            item.Enabled = room.isHost;
        }
        btn_start.Enabled = ChosenCategories.Any();
        lbl_empty.Active = room.isHost && !btn_start.Enabled;
    }

    /// <summary>The room's categories, without those that no longer exist.</summary>
    IEnumerable<string> ChosenCategories => room.settings.categories.Where(d_items.ContainsKey);

    void OnClickItem(string key)
    {
        if (!room.isHost)
            return;
        room.settings.categories = room.settings.categories.Contains(key)
            ? [.. ChosenCategories.Where(other => other != key)]
            : [.. ChosenCategories, key];
        room.UploadSettings(room.settings);
    }

    protected override void StartGame()
    {
        if (room.isHost && ChosenCategories.Any())
            base.StartGame();
    }

    protected override void Begin()
    {
        room.settings.categories = [.. ChosenCategories];
        room.settings.speak_time = -1;
        room.UploadSettings(room.settings);
        base.Begin();
    }
}
