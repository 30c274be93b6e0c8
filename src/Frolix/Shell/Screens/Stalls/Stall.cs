using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Shell;

/// <summary>
/// A game's stall in the chooser: its picture, and the buttons that lead into the game.
/// Each game adds its stall in its Views file. <see cref="Views"/> has the order of the stalls.
/// </summary>
/// <param name="Name">The name that tests and samples use.</param>
/// <param name="Art">The name of its colours, see <see cref="Theme.Game"/>. Its first back has the same name.</param>
/// <param name="Key">The text key of the name. With "_desc" at the end, it is the key of the description.</param>
/// <param name="CreatePicture">Creates the picture, for example a <see cref="CardsPicture"/>.</param>
/// <param name="Buttons">The buttons on the first back. A single button without a text runs when the stall is tapped.</param>
sealed record Stall(string Name, string Art, string Key, Func<Widget> CreatePicture, params StallButton[] Buttons)
{
    /// <summary>Further backs. Buttons lead to them by their names.</summary>
    public IReadOnlyList<(string Name, string Key, StallButton[] Buttons)> Backs { get; init; } = [];

    /// <summary>Whether the stall can take the space of two.</summary>
    public bool CanBeWide { get; init; }

    /// <summary>The remote variable that hides the stall while its value is "true".</summary>
    public string DisabledVariable { get; init; } = "";
}

/// <summary>A button on the back of a stall.</summary>
/// <param name="TargetView">The view that the button opens. None if it leads to another back.</param>
sealed record StallButton(string Name, string Key, string Icon, UIView TargetView, Action Tapped)
{
    /// <summary>Leads to the entry screen of an online game.</summary>
    public StallButton(string name, string key, string icon, OnlineGame game)
        : this(name, key, icon, game.Main, () => user.menu.ChooseGame(game.Game)) => Game = game;

    /// <summary>Leads to the entry screen of an online game, as the only button of its stall.</summary>
    public StallButton(OnlineGame game) : this("", "", "", game) { }

    public OnlineGame? Game { get; }

    /// <summary>The back of the same stall to which the button leads.</summary>
    public string TargetBack { get; init; } = "";

    /// <summary>Creates a button that leads to another back of the same stall.</summary>
    public static StallButton CreateForBack(string name, string key, string icon, string targetBack) =>
        new(name, key, icon, UIView.None, () => { }) { TargetBack = targetBack };

    /// <summary>Creates a button that opens a view without any preparation.</summary>
    /// <param name="isOverlay">Whether the chooser stays visible below the view.</param>
    public static StallButton CreateForView(string name, string key, string icon, UIView view, bool isOverlay = false) =>
        new(name, key, icon, view, () => user.menu.AddViewOnTop(view, !isOverlay, false));
}
