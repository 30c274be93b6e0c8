using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>
/// The views that exist, and who makes their screens. Each part of the app adds its own, in a file beside them: what is not there yet is
/// not in the table, and so not offered.
/// </summary>
static partial class Views
{
    static readonly Dictionary<string, (Func<GenericMenuViewComponent> Make, string[] Others)> Table = [];

    static Views()
    {
        AddShell();
        AddServices();
        AddRoom();
        AddWerewolf();
        AddUndercover();
        AddUndercoverOnline();
        AddDrawing();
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
    static partial void AddUndercover();
    static partial void AddUndercoverOnline();
    static partial void AddDrawing();
    static partial void AddCharades();
    static partial void AddSong();
    static partial void AddMastermind();
    static partial void AddTiles();
    static partial void AddCheers();
    static partial void AddWheelAndDice();
    static partial void AddScores();

    /// <summary>Adds a view with a screen of its own, which is made when it is first needed.</summary>
    /// <param name="others">Views whose screens this view shows as well, such as a common background.</param>
    static void Add(UIView view, Func<GenericMenuViewComponent> make, params UIView[] others) =>
        Table.Add(view.ToString(), (make, [.. others.Select(o => o.ToString())]));

    /// <summary>Whether a view is there. A game whose first view is not there is not offered.</summary>
    public static bool Exist(UIView view) => Table.ContainsKey(view.ToString());

    /// <summary>The table for a view stack of its own.</summary>
    public static List<GenericMenuViewClass> Classes => [.. Table.Select(v => new GenericMenuViewClass(v.Key, [v.Key, .. v.Value.Others]))];

    /// <summary>Makes the screen of this name; null when there is none.</summary>
    public static GenericMenuViewComponent? Make(string name) => Table.TryGetValue(name, out var view) ? view.Make() : null;
}
