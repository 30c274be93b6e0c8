using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>
/// The parts of the app. Each part adds its stall, screens and services in a file next to its screens,
/// and is called here. The order of the calls is the order of the stalls.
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
    static void Add(
        UIView view, Func<GenericMenuViewComponent> createScreen, string? music = ViewTable.DefaultMusic, bool keepsScreenOn = false) =>
        Table.Add(view, createScreen, music, keepsScreenOn);

    /// <inheritdoc cref="ViewTable.AddStep"/>
    static void AddStep(
        UIView view, Func<GenericMenuViewComponent> createScreen, string? music = ViewTable.DefaultMusic, bool keepsScreenOn = false) =>
        Table.AddStep(view, createScreen, music, keepsScreenOn);

    /// <inheritdoc cref="ViewTable.AddLayer"/>
    static void AddLayer<T>(Func<T> createScreen, params UIView[] viewsBelow) where T : GenericMenuViewComponent =>
        Table.AddLayer(createScreen, viewsBelow);

    /// <inheritdoc cref="ViewTable.AddService"/>
    static void AddService(Func<Component> createService) => Table.AddService(createService);

    /// <summary>Adds a game to the chooser. The hub finds online games only through the stalls that lead to them.</summary>
    static void AddStall(Stall stall) => stalls.Add(stall);

    public static bool HasScreen(UIView view) => Table.HasScreen(view);

    /// <inheritdoc cref="ViewTable.KeepsScreenOn"/>
    public static bool KeepsScreenOn(UIView view) => Table.KeepsScreenOn(view);

    /// <inheritdoc cref="ViewTable.MusicOf"/>
    public static string? MusicOf(UIView view) => Table.MusicOf(view);

    /// <inheritdoc cref="ViewTable.LikelyViewsAfter"/>
    public static IEnumerable<UIView> LikelyViewsAfter(UIView view) => Table.LikelyViewsAfter(view);

    public static List<GenericMenuViewClass> ViewClasses => Table.ViewClasses;

    public static GenericMenuViewComponent? CreateScreen(string name) => Table.CreateScreen(name);

    public static IEnumerable<Func<Component>> ServiceFactories => Table.ServiceFactories;
}
