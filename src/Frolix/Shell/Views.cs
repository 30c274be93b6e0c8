using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Shell;

/// <summary>
/// What the app consists of. Each part adds its own, in a file beside its screens: what is not there yet is not in the table, and so
/// not offered.
/// </summary>
static partial class Views
{
    static readonly ViewTable Table = new();

    static readonly Dictionary<Wolf.GameID, OnlineGame> online = [];

    /// <summary>The online games by the kind of their rooms.</summary>
    public static IReadOnlyDictionary<Wolf.GameID, OnlineGame> Online => online;

    static Views()
    {
        AddShell();
        AddServices();
        AddRoom();
        AddWerewolf();
        AddWerewolfPlay();
        AddUndercover();
        AddUndercoverOnline();
        AddDrawing();
        AddDrawAndGuess();
        AddCharades();
        AddSong();
        AddMastermind();
        AddTiles();
        AddCheers();
        AddWheelAndDice();
        AddScores();
    }

    static partial void AddShell();
    static partial void AddServices();
    static partial void AddRoom();
    static partial void AddWerewolf();
    static partial void AddWerewolfPlay();
    static partial void AddUndercover();
    static partial void AddUndercoverOnline();
    static partial void AddDrawing();
    static partial void AddDrawAndGuess();
    static partial void AddCharades();
    static partial void AddSong();
    static partial void AddMastermind();
    static partial void AddTiles();
    static partial void AddCheers();
    static partial void AddWheelAndDice();
    static partial void AddScores();

    /// <inheritdoc cref="ViewTable.Add"/>
    static void Add(UIView view, Func<GenericMenuViewComponent> make) => Table.Add(view, make);

    /// <inheritdoc cref="ViewTable.AddStep"/>
    static void AddStep(UIView view, Func<GenericMenuViewComponent> make) => Table.AddStep(view, make);

    /// <inheritdoc cref="ViewTable.AddLayer"/>
    static void AddLayer<T>(Func<T> make, params UIView[] under) where T : GenericMenuViewComponent => Table.AddLayer(make, under);

    /// <inheritdoc cref="ViewTable.AddService"/>
    static void AddService(Func<Component> make) => Table.AddService(make);

    /// <summary>Says how the hub leads into an online game and through it.</summary>
    static void AddOnline(OnlineGame game) => online.Add(game.Game, game);

    /// <summary>Whether a view is there. A game whose first view is not there is not offered.</summary>
    public static bool Exist(UIView view) => Table.Exist(view);

    public static bool IsStep(UIView view) => Table.IsStep(view);

    /// <inheritdoc cref="ViewTable.After"/>
    public static IEnumerable<UIView> After(UIView view) => Table.After(view);

    public static List<GenericMenuViewClass> Classes => Table.Classes;

    public static GenericMenuViewComponent? Make(string name) => Table.Make(name);

    public static IEnumerable<Component> MakeServices() => Table.MakeServices();
}
