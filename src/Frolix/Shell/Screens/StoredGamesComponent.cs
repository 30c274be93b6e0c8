using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>A list of saved games, which players can open or delete.</summary>
public abstract class StoredGamesComponent : GenericMenuViewComponent
{
    const float ListWidth = 1500;

    readonly Hue hue;
    readonly string emptyTextKey;
    ScrollView scroll = null!;
    Column grid = null!, go_none = null!;
    DialogPanel go_remove = null!;
    DangerButton btn_remove_yes = null!;

    /// <param name="game">The game whose colours and picture the list has.</param>
    /// <param name="emptyText">The text key for an empty list.</param>
    protected StoredGamesComponent(string game, string emptyText)
    {
        hue = Theme.Game(game);
        emptyTextKey = emptyText;
    }

    protected override Widget Layout() => new StagePanel(hue)
    {
        Glow = new(0, 640),
        Top = new TopBar("History_List_title") { BackButton = { Type = nameof(UIBtn.Back), Active = true } },
        Content =
        [
            // The list extends to the edge of the screen.
            scroll = new ScrollView
            {
                Margin = new(0, -36, 0, -76), Padding = new(0, 36, 0, 76),
                Children = [grid = new Column { Anchor = Anchor.Top, Y = -36, Width = ListWidth, Gap = Theme.TileGap }],
            },
            go_none = new Column
            {
                Gap = Theme.Gap4,
                Children =
                [
                    new Sprite("game/" + hue.Id) { Width = 560 },
                    new Label(emptyTextKey) { FontSize = Theme.Lead, Heavy = true, Width = 1200, MaxLines = 2 },
                ],
            },
        ],
        Children =
        [
            go_remove = new DialogPanel
            {
                Active = false,
                Buttons =
                [
                    new Button(ButtonKind.Soft, "common_btn_cancel", takesBackKey: true)
                    {
                        Name = "btn_remove_no",
                        Tapped = () => go_remove.Close(),
                    },
                    btn_remove_yes = new DangerButton("common_btn_delete", "trash") { Name = "btn_remove_yes" },
                ],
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
        foreach (var row in CreateRows())
            grid.Add(row);
        go_none.Active = grid.Children.Count == 0;
    }

    /// <summary>Newest first.</summary>
    protected abstract IEnumerable<Widget> CreateRows();

    /// <param name="players">The players, if they are known. They help to tell the games apart.</param>
    protected Widget CreateRow(string name, Action onEnter, Action onRemove, params IReadOnlyList<PlayerFace> players) =>
        new StoredGameRow(hue, name, players, onRemove) { Name = "btn_enter", Tapped = onEnter };

    /// <summary>Asks the player before the game is deleted.</summary>
    protected void AskToRemove(string questionKey, string name, Action onConfirm)
    {
        go_remove.Message.Key = questionKey;
        go_remove.Message.Arguments = [name];
        btn_remove_yes.Tapped = () =>
        {
            onConfirm();
            go_remove.Close(Init);
        };
        go_remove.Active = true;
    }
}
