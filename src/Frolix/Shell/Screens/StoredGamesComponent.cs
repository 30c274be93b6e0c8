using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>A list of games that were kept: to look at again, or to throw away.</summary>
public abstract class StoredGamesComponent : GenericMenuViewComponent
{
    const float Wide = 1500;

    readonly Hue hue;
    readonly string titleKey, noneKey;
    ScrollView scroll = null!;
    Column grid = null!, go_none = null!;
    DialogPanel go_remove = null!;
    DangerButton btn_remove_yes = null!;

    /// <param name="game">Whose colours and picture it has.</param>
    /// <param name="none">Said when there is nothing in the list.</param>
    protected StoredGamesComponent(string game, string title, string none)
    {
        hue = Theme.Game(game);
        titleKey = title;
        noneKey = none;
    }

    protected override Widget Layout() => new StagePanel(hue)
    {
        Glow = new(0, 640),
        Top = new TopBar(titleKey) { BackButton = { Type = nameof(UIBtn.Back), Active = true } },
        Content =
        [
            // The list runs on under the edge of the screen.
            scroll = new ScrollView
            {
                Margin = new(0, -36, 0, -76), Padding = new(0, 36, 0, 76),
                Children = [grid = new Column { Anchor = Anchor.Top, Y = -36, Width = Wide, Gap = Theme.TileGap }],
            },
            go_none = new Column
            {
                Gap = Theme.Gap4,
                Children =
                [
                    new Sprite("game/" + hue.Id) { Width = 560 },
                    new Label(noneKey) { FontSize = Theme.Lead, Heavy = true, Width = 1200, Lines = 2 },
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
                    new Button(ButtonKind.Soft, "common_btn_cancel", back: true)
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
        foreach (var row in Rows())
            grid.Add(row);
        go_none.Active = grid.Children.Count == 0;
    }

    /// <summary>Newest first.</summary>
    protected abstract IEnumerable<Widget> Rows();

    /// <param name="players">Those whom it can show; they tell one evening from another.</param>
    protected Widget Row(string name, Action enter, Action remove, params IReadOnlyList<PlayerFace> players) =>
        new StoredGame(hue, name, players, remove) { Name = "btn_enter", Tapped = enter };

    /// <summary>Asks first.</summary>
    protected void Remove(string questionKey, string name, Action remove)
    {
        go_remove.Message.Key = questionKey;
        go_remove.Message.Arguments = [name];
        btn_remove_yes.Tapped = () =>
        {
            remove();
            go_remove.Close(Init);
        };
        go_remove.Active = true;
    }
}
