using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Shell;

/// <summary>The finished online games that were kept, newest first: to look at again, or to throw away.</summary>
public sealed class HistoryListComponent : GenericMenuViewComponent
{
    const float Wide = 1500;

    ScrollView scroll = null!;
    Column grid = null!, go_none = null!;
    DialogPanel go_remove = null!;
    DangerButton btn_remove_yes = null!;

    public static HistoryListComponent? Instance => MenuController.Instance?.getComp(UIView.History_List) as HistoryListComponent;

    protected override Widget Layout() => new StagePanel(Theme.Game("tiles"))
    {
        Glow = new(0, 640),
        Top = new TopBar("History_List_title") { BackButton = { Type = nameof(UIBtn.Back), Active = true } },
        Content =
        [
            // The list runs on under the edge of the screen.
            scroll = new ScrollView { Margin = new(0, -36, 0, -76), Padding = new(0, 36, 0, 76), Children = [grid = new Column { Anchor = Anchor.Top, Y = -36, Width = Wide, Gap = Theme.TileGap }] },
            go_none = new Column
            {
                Gap = Theme.Gap4,
                Children = [new Sprite("game/tiles") { Width = 560 }, new Label("History_List_none") { FontSize = Theme.Lead, Heavy = true, Width = 1200, Lines = 2 }],
            },
        ],
        Children =
        [
            go_remove = new DialogPanel
            {
                Active = false,
                Buttons = [btn_remove_yes = new DangerButton("common_btn_delete", "trash") { Name = "btn_remove_yes" }, new PrimaryButton("common_btn_cancel") { Name = "btn_remove_no", Tapped = () => go_remove.Close() }],
            },
        ],
    };

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        Init();
        JUtils.ResetScroll(scroll);
    }

    /// <summary>Reads the list again.</summary>
    public void Init()
    {
        go_remove.Active = false;
        grid.Clear();
        foreach (var entry in user.data.GetHistoryEntries().OrderByDescending(e => e.time))
            grid.Add(new HistoryListComponent_Item(entry, () => Enter(entry.id, entry.game), () => Remove(entry.id, entry.name)));
        go_none.Active = grid.Children.Count == 0;
    }

    public void Remove(string id, string name)
    {
        go_remove.Message.Key = "History_remove";
        go_remove.Message.Arguments = [name];
        btn_remove_yes.Tapped = () =>
        {
            user.data.RemoveHistoryEntry(id);
            go_remove.Close(Init);
        };
        go_remove.Active = true;
    }

    public void Enter(string id, Wolf.GameID game) => user.menu.ShowHistory(id, game);
}

/// <summary>A stored game.</summary>
sealed class HistoryListComponent_Item : PaperPanel
{
    public HistoryListComponent_Item(Wolf.WolfHistoryEntry entry, Action enter, Action remove)
    {
        Anchor = Anchor.FillMiddle;
        Height = 128;
        Padding = new(Theme.Gap4 + 4, 20);
        // The tiles are as white as the paper.
        Add(new Box { Anchor = Anchor.Left, Width = 132, Height = 92, Radius = Theme.FieldRadius, Colour = Theme.Game("tiles").Field, Children = [new Sprite("game/tiles") { Height = 76 }] });
        Add(new Label { Text = entry.name, Anchor = Anchor.FillMiddle, Margin = new(160, 0, 430, 0), FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left });
        Add(new SoftButton("History_List_btn_enter", "eye") { Name = "btn_enter", Anchor = Anchor.Right, X = -108, Y = 4, Width = 280, Tapped = enter });
        Add(new IconButton("trash", ButtonKind.Soft, 84) { Name = "btn_remove", Anchor = Anchor.Right, Y = 4, Tapped = remove });
    }
}
