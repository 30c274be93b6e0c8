using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>
/// What the app consists of. Each part adds its own (the stall on the chooser, screens, services) in a file beside its
/// screens, and is called here. The stalls stand in this order.
/// </summary>
static partial class Views
{
    static readonly ViewTable Table = new();

    static readonly List<Stall> stalls = [];

    static Views()
    {
        AddShell();
        AddServices();
        AddRoom();
        AddWerewolf();
        AddUndercover();
        AddDrawing();
        AddCharades();
        AddMastermind();
        AddSong();
        AddTiles();
        AddCheers();
        AddTools();
        AddScores();
    }

    public static IReadOnlyList<Stall> Stalls => stalls;

    /// <inheritdoc cref="ViewTable.Add"/>
    static void Add(UIView view, Func<GenericMenuViewComponent> make, string? music = ViewTable.Usual, bool watched = false) =>
        Table.Add(view, make, music, watched);

    /// <inheritdoc cref="ViewTable.AddStep"/>
    static void AddStep(UIView view, Func<GenericMenuViewComponent> make, string? music = ViewTable.Usual, bool watched = false) =>
        Table.AddStep(view, make, music, watched);

    /// <inheritdoc cref="ViewTable.AddLayer"/>
    static void AddLayer<T>(Func<T> make, params UIView[] under) where T : GenericMenuViewComponent =>
        Table.AddLayer(make, under);

    /// <inheritdoc cref="ViewTable.AddService"/>
    static void AddService(Func<Component> make) => Table.AddService(make);

    /// <summary>
    /// Offers a game on the chooser. The hub knows the way through the rooms of those online games to which a stall leads.
    /// </summary>
    static void AddStall(Stall stall) => stalls.Add(stall);

    /// <summary>Whether a view has a screen.</summary>
    public static bool Exist(UIView view) => Table.Exist(view);

    /// <inheritdoc cref="ViewTable.IsWatched"/>
    public static bool IsWatched(UIView view) => Table.IsWatched(view);

    /// <inheritdoc cref="ViewTable.MusicOf"/>
    public static string? MusicOf(UIView view) => Table.MusicOf(view);

    /// <inheritdoc cref="ViewTable.After"/>
    public static IEnumerable<UIView> After(UIView view) => Table.After(view);

    public static List<GenericMenuViewClass> Classes => Table.Classes;

    public static GenericMenuViewComponent? Make(string name) => Table.Make(name);

    public static IEnumerable<Func<Component>> Services => Table.Services;
}
