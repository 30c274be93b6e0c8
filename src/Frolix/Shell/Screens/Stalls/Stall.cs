using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Shell;

/// <summary>
/// A game's stall on the chooser: what lives in its window, and the ways into the game. A game adds it in its Views file;
/// they stand in the order of <see cref="Views"/>.
/// </summary>
/// <param name="Name">What tests and samples call it.</param>
/// <param name="Art">The name of its colours, see <see cref="Theme.Game"/>; its first back is called so too.</param>
/// <param name="Key">Key of its name. With "_desc" behind it, that of the line below.</param>
/// <param name="CreatePicture">Makes the picture, such as a <see cref="CardsPicture"/>.</param>
/// <param name="Buttons">A tap takes a single one at once if it has no text; else the stall turns round and offers them.</param>
sealed record Stall(string Name, string Art, string Key, Func<Widget> CreatePicture, params StallButton[] Buttons)
{
    /// <summary>Further backs, to which ways lead by their names.</summary>
    public IReadOnlyList<(string Name, string Key, StallButton[] Buttons)> Backs { get; init; } = [];

    /// <summary>Whether it may take the room of two.</summary>
    public bool CanBeWide { get; init; }

    /// <summary>The remote variable that takes it off the street while it is "true".</summary>
    public string DisabledVariable { get; init; } = "";
}

/// <summary>A button on the back of a stall.</summary>
/// <param name="TargetView">The view to which it leads; None for another back.</param>
sealed record StallButton(string Name, string Key, string Icon, UIView TargetView, Action Tapped)
{
    /// <summary>To the entry of an online game.</summary>
    public StallButton(string name, string key, string icon, OnlineGame game)
        : this(name, key, icon, game.Main, () => user.menu.ChooseGame(game.Game)) => Game = game;

    /// <summary>The only way into an online game.</summary>
    public StallButton(OnlineGame game) : this("", "", "", game) { }

    public OnlineGame? Game { get; }

    /// <summary>Another back of the same stall that it turns to.</summary>
    public string TargetBack { get; init; } = "";

    /// <summary>To another back of the same stall.</summary>
    public static StallButton CreateForBack(string name, string key, string icon, string targetBack) =>
        new(name, key, icon, UIView.None, () => { }) { TargetBack = targetBack };

    /// <summary>To a view that needs no preparation.</summary>
    /// <param name="isOverlay">The chooser is still seen below it.</param>
    public static StallButton CreateForView(string name, string key, string icon, UIView view, bool isOverlay = false) =>
        new(name, key, icon, view, () => user.menu.AddViewOnTop(view, !isOverlay, false));
}
