using Frolix.Services;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>The words to draw, in categories.</summary>
public sealed class DrawController : CategoryListController<string>
{
    public static DrawController Instance => FindService<DrawController>();

    public event Action? OnUpdated;

    protected override string LogName => "draw";

    public override string FileName => "drawing";

    protected override string PlayedKey => "draw_played";

    protected override string ShuffleKey => "draw";

    protected override int OrderColumns => 3;

    /// <summary>The category's position in the list. Categories without a number come last.</summary>
    public int OrderOf(string key) => order.GetValueOrDefault(key, 999);

    /// <summary>All words of these categories.</summary>
    public List<string> GetPhrases(List<string> keys) => Pick(keys) is { Count: > 0 } words ? words : ["NO WORDS"];

    /// <summary>Returns about this many words, the same number from each category.</summary>
    public List<string> GetPhrasesBalanced(List<string> keys, List<string> exclude, int size) =>
        PickBalanced(keys, exclude, size / keys.Count);

    protected override bool TryRead(ReadOnlySpan<string> cells, out string word)
    {
        word = cells[0];
        return true;
    }

    protected override string TextOf(string word) => word;

    protected override void OnListUpdated() => OnUpdated?.Invoke();
}
