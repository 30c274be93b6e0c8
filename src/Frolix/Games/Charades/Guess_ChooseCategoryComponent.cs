using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Games.Charades;

/// <summary>
/// The chooser for the words of charades and the songs of the song quiz.
/// The players choose one category, a mix of several, or in charades one of their own lists.
/// </summary>
public sealed class Guess_ChooseCategoryComponent : GenericMenuViewComponent
{
    /// <summary>Tiles per row. Three rows fit on the screen, with or without a counter.</summary>
    const int Columns = 6, CustomListColumns = 4;
    const float TileHeight = 306, TileHeightAboveCounter = 250;

    /// <summary>The columns for few tiles. Up to 4 or 8 tiles fill the screen in two rows and are larger than usual.</summary>
    static readonly int[] LargeTileColumns = [2, 4];
    const float LargeTileHeight = 464, LargeTileHeightAboveCounter = 372;

    /// <summary>The space for the ring around a chosen tile, and how far the list continues below the content.</summary>
    const float RingMargin = 24, BottomPadding = 60;
    const float CounterSpace = Theme.ContentEnd - Theme.CounterTop + 56;

    /// <summary>The order of categories without a number. It puts them last.</summary>
    const int DefaultOrder = 999;

    readonly StretchedList panel = new()
    {
        Grid = { Gap = Theme.TileGap, LineGap = Theme.TileGap + 4, Margin = new Edges(RingMargin), Y = -RingMargin },
    };
    readonly Button btn_next = new PrimaryButton("common_btn_next", "next")
    {
        Name = "btn_next",
        Anchor = Anchor.Right, Width = 480, Height = 112,
    };
    readonly Button btn_search = new GhostButton("Guess_ChooseMode_btn_search", "search")
    {
        Name = "btn_search",
        Height = 72,
        Tapped = () => user.menu.Guess_ChooseMode_Search(),
    };
    readonly InputField lbl_add_custom = new("Guess_ChooseCategory_add_hint") { MaxLength = 40, Width = 900 };

    /// <summary>Shown if the players have no own list yet.</summary>
    readonly Column go_none = new() { Gap = Theme.PanelGap };
    DialogPanel go_add_custom = null!;
    StagePanel stage = null!;

    bool b_random, b_custom;

    /// <summary>The categories of a mix, in the order in which they were chosen.</summary>
    readonly List<string> l_chosen = [];

    public bool b_guessSong { get; init; }

    string GameId => b_guessSong ? "song" : "charades";

    UIGrid grid => panel.Grid;

    IEnumerable<CategoryTile> Tiles => grid.Children.OfType<CategoryTile>();

    protected override Widget Layout()
    {
        go_none.Add(new CategoryPicture(GameId)
        {
            Key = "custom", CornerRadius = Theme.PanelRadius,
            Width = 600, Height = 400, Anchor = Anchor.Centre,
        });
        go_none.Add(new Label("Guess_ChooseMode_custom_desc") { FontSize = Theme.H2, Heavy = true, Width = 1600, Height = 90 });
        go_none.Add(new PrimaryButton("Guess_ChooseCategory_btn_add", "plus")
        {
            Name = "btn_add_custom",
            Height = 112,
            Tapped = AskForName,
        });

        lbl_add_custom.Submitted = _ => AddCustom();
        btn_next.Tapped = Next;

        return stage = new StagePanel(Theme.Game(GameId))
        {
            MinWidth = Theme.MinStageWidth,
            Top = new TopBar($"game_{GameId}")
            {
                BackButton = { Type = nameof(UIBtn.Back), Active = true },
                Right = [btn_search, new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
            },
            Counter = new Counter
            {
                Children =
                [
                    new Row
                    {
                        Anchor = Anchor.Left, Gap = Theme.Gap4,
                        Children =
                        [
                            new GhostButton("Guess_ChooseCategory_btn_all", "check")
                            {
                                Name = "btn_select_all",
                                Height = 112,
                                Tapped = () => SelectCategories([.. Tiles.Select(t => t.Key)]),
                            },
                            new GhostButton("Guess_ChooseCategory_btn_none", "close")
                            {
                                Name = "btn_unselect_all",
                                Height = 112,
                                Tapped = () => SelectCategories([]),
                            },
                        ],
                    },
                    btn_next,
                ],
            },
            Content = [panel, go_none],
            Children =
            [
                go_add_custom = new DialogPanel("Guess_ChooseCategory_add_title")
                {
                    Active = false,
                    Extra = lbl_add_custom,
                    Buttons =
                    [
                        new Button(ButtonKind.Soft, "common_btn_cancel", takesBackKey: true) { Tapped = () => go_add_custom.Close() },
                        new PrimaryButton("common_btn_next") { Tapped = AddCustom },
                    ],
                },
            ],
        };
    }

    protected override void addListeners()
    {
        base.addListeners();
        if (b_guessSong)
        {
            user.guess_song.OnUpdated += HandleListsUpdated;
        }
        else
        {
            user.guess.OnUpdated += HandleListsUpdated;
            user.guess.OnTexDownloaded += ShowPicture;
        }
    }

    protected override void removeListeners()
    {
        base.removeListeners();
        user.guess_song.OnUpdated -= HandleListsUpdated;
        user.guess.OnUpdated -= HandleListsUpdated;
        user.guess.OnTexDownloaded -= ShowPicture;
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        go_add_custom.Active = false;
        // The editor may have changed the lists in the meantime.
        if (b_custom)
            InitAsCustom(false);
    }

    void HandleListsUpdated() => Refresh(true, false);

    void ShowPicture(string key)
    {
        foreach (var tile in Tiles.Where(t => t.Key == key))
            tile.RefreshPicture();
    }

    /// <summary>Shows the same choice again after the lists have changed.</summary>
    public void Refresh(bool reset, bool resetScroll)
    {
        if (!user.menu.HasView(b_guessSong ? UIView.GuessSong_ChooseCategory : UIView.Guess_ChooseCategory))
            return;
        if (b_custom)
            InitAsCustom(reset);
        else if (b_random)
            InitAsRandom([.. l_chosen], resetScroll, reset);
        else
            InitAsCat(resetScroll, reset);
    }

    /// <summary>Lets the players choose one category. A tap leads to the next screen.</summary>
    public void InitAsCat(bool resetScroll, bool sort)
    {
        Prepare(random: false, custom: false, "Guess_ChooseCategory_cat_title", resetScroll);
        if (sort)
            FillWithCategories();
    }

    /// <summary>Lets the players mix categories. A tap adds a category or removes it.</summary>
    /// <param name="l_rand">
    /// The keys of the categories that are selected first. If none of them exists any more, all are selected.
    /// </param>
    public void InitAsRandom(IReadOnlyList<string> l_rand, bool resetScroll, bool sort)
    {
        Prepare(random: true, custom: false, "Guess_ChooseCategory_rand_title", resetScroll);
        if (sort)
            FillWithCategories();
        var keys = Categories().Select(c => c.Key).ToList();
        List<string> existingKeys = [.. l_rand.Where(keys.Contains)];
        SelectCategories(existingKeys.Count > 0 ? existingKeys : keys);
    }

    /// <summary>Shows the players' own lists and a tile to add another.</summary>
    public void InitAsCustom(bool resetScroll)
    {
        Prepare(random: false, custom: true, "Guess_ChooseCategory_custom_title", resetScroll);
        grid.Clear();
        var lists = user.guess.l_custom;
        for (var i = 0; i < lists.Count; i++)
        {
            var index = i;
            grid.Add(new CustomTile(lists[i])
            {
                Name = $"list_{i}",
                Tapped = () => user.menu.Guess_ChooseCategory_Custom(index),
                EditTapped = () => user.menu.Guess_ChooseCategory_Edit(index),
            });
        }

        go_none.Active = lists.Count == 0;
        if (lists.Count == 0)
            return;
        grid.Add(new FreeSeat("Guess_ChooseCategory_btn_add")
        {
            Anchor = Anchor.Fill, Width = float.NaN, Height = float.NaN,
            Name = "btn_add_custom",
            Label = { FontSize = Theme.Lead },
            Tapped = AskForName,
        });
        EnlargeFewTiles();
    }

    void Prepare(bool random, bool custom, string title, bool resetScroll)
    {
        b_random = random;
        b_custom = custom;

        stage.Top!.Subtitle.Key = title;
        stage.Counter!.Active = random;
        btn_search.Active = custom && GuessSearchController.Instance.Host.Length > 0;

        panel.Padding = new Edges(0, 0, 0, BottomPadding);
        panel.Margin = new Edges(-RingMargin, -RingMargin, -RingMargin, -BottomPadding - (random ? 0 : CounterSpace));
        go_none.Active = false;
        grid.Columns = custom ? CustomListColumns : Columns;
        panel.LineHeightRange = (random ? TileHeightAboveCounter : TileHeight, TileHeight);
        if (resetScroll)
            JUtils.ResetScroll(panel);
    }

    // ---- categories

    readonly record struct Category(string Key, string Name, bool IsNew, bool IsHot, int Order, bool IsListed);

    /// <summary>
    /// The categories that the remote variables list as new come first, then popular ones,
    /// then the others by their numbers.
    /// </summary>
    IEnumerable<Category> Categories()
    {
        var all = b_guessSong
            ? From(user.guess_song, user.envars.IsSongNew, user.envars.IsSongHot)
            : From(user.guess, user.envars.IsOrvasqNew, user.envars.IsOrvasqHot);
        return all.OrderByDescending(c => c.IsListed).ThenByDescending(c => c.IsHot).ThenBy(c => c.Order);

        static IEnumerable<Category> From<T>(CategoryListController<T> lists, Func<string, bool> isNew, Func<string, bool> isHot)
            where T : notnull =>
            lists.map.Keys.Select(key => new Category(
                key,
                lists.GetName(key),
                IsNew: lists.IsNew(key) || isNew(key),
                IsHot: isHot(key),
                Order: lists.order.GetValueOrDefault(key, DefaultOrder),
                IsListed: isNew(key)));
    }

    void FillWithCategories()
    {
        grid.Clear();
        foreach (var category in Categories())
        {
            var tile = new CategoryTile(category.Key, GameId, category.Name) { Name = "category_" + category.Key };
            tile.Tapped = () => HandleTileTap(tile);

            List<(ChipKind, string)> remarks = [];
            if (category.IsNew)
                remarks.Add((ChipKind.Now, "common_new"));
            if (category.IsHot)
                remarks.Add((ChipKind.Alarm, "common_hot"));
            tile.ShowChips(remarks);
            grid.Add(tile);
        }
        EnlargeFewTiles();
    }

    void EnlargeFewTiles()
    {
        var tileCount = grid.Children.Count;
        if (Array.Find(LargeTileColumns, columnCount => tileCount <= 2 * columnCount) is > 0 and var columns)
        {
            grid.Columns = columns;
            panel.LineHeightRange = (b_random ? LargeTileHeightAboveCounter : LargeTileHeight, LargeTileHeight);
        }
    }

    void HandleTileTap(CategoryTile tile)
    {
        if (b_random)
            SelectCategories(tile.IsChosen ? [.. l_chosen.Where(key => key != tile.Key)] : [.. l_chosen, tile.Key]);
        else if (b_guessSong)
            user.menu.GuessSong_ChooseCategory_Selected(tile.Key);
        else
            user.menu.Guess_ChooseCategory_Selected(tile.Key);
    }

    void SelectCategories(List<string> keys)
    {
        l_chosen.Clear();
        l_chosen.AddRange(keys);
        foreach (var tile in Tiles)
            tile.IsChosen = keys.Contains(tile.Key);
        btn_next.Enabled = keys.Count > 0;
    }

    void Next()
    {
        if (b_guessSong)
            user.menu.GuessSong_ChooseRandom_Next(l_chosen);
        else
            user.menu.Guess_ChooseRandom_Next(l_chosen);
    }

    // ---- the players' own lists

    void AskForName()
    {
        lbl_add_custom.Text = "";
        go_add_custom.Active = true;
        Platform.Current.Input.Focus(lbl_add_custom);
    }

    void AddCustom()
    {
        var name = lbl_add_custom.Text.Trim();
        if (name.Length == 0)
        {
            Motion.Shake(lbl_add_custom);
            return;
        }
        go_add_custom.Close(() =>
        {
            user.guess.l_custom.Add(new GuessCustom { s_name = name });
            user.guess.SaveCustom();
            user.menu.Guess_ChooseCategory_Edit(user.guess.l_custom.Count - 1);
        });
    }
}
