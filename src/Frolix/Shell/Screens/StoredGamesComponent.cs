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
    protected StoredGamesComponent(string game, string title, string none) => (hue, titleKey, noneKey) = (Theme.Game(game), title, none);

    protected override Widget Layout() => new StagePanel(hue)
    {
        Glow = new(0, 640),
        Top = new TopBar(titleKey) { BackButton = { Type = nameof(UIBtn.Back), Active = true } },
        Content =
        [
            // The list runs on under the edge of the screen.
            scroll = new ScrollView { Margin = new(0, -36, 0, -76), Padding = new(0, 36, 0, 76), Children = [grid = new Column { Anchor = Anchor.Top, Y = -36, Width = Wide, Gap = Theme.TileGap }] },
            go_none = new Column
            {
                Gap = Theme.Gap4,
                Children = [new Sprite("game/" + hue.Id) { Width = 560 }, new Label(noneKey) { FontSize = Theme.Lead, Heavy = true, Width = 1200, Lines = 2 }],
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
        foreach (var row in Rows())
            grid.Add(row);
        go_none.Active = grid.Children.Count == 0;
    }

    /// <summary>Newest first.</summary>
    protected abstract IEnumerable<Widget> Rows();

    /// <param name="openKey">What the button says that opens the game.</param>
    protected Widget Row(string name, string openKey, Action enter, Action remove) => new PaperPanel
    {
        Anchor = Anchor.FillMiddle,
        Height = 128,
        Padding = new(Theme.Gap4 + 4, 20),
        Children =
        [
            // Some of what the picture shows is as white as the paper.
            new Box { Anchor = Anchor.Left, Width = 132, Height = 92, Radius = Theme.FieldRadius, Colour = hue.Field, Children = [new Sprite("game/" + hue.Id) { Height = 76 }] },
            new Label { Text = name, Anchor = Anchor.FillMiddle, Margin = new(160, 0, 430, 0), FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left, MayBeCut = true },
            new SoftButton(openKey, "eye") { Name = "btn_enter", Anchor = Anchor.Right, X = -108, Y = 4, Width = 280, Tapped = enter },
            new IconButton("trash", ButtonKind.Soft, 84) { Name = "btn_remove", Anchor = Anchor.Right, Y = 4, Tapped = remove },
        ],
    };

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
