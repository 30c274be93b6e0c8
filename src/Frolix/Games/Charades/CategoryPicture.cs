using Frolix.Engine;

namespace Frolix.Games.Charades;

/// <summary>The picture of a category: the app's own, else the downloaded one, else that of the game.</summary>
sealed class CategoryPicture : Panel
{
    /// <summary>Width by height of all of them.</summary>
    public const float AspectRatio = 1.5f;

    readonly string fallback;
    string key = "";

    /// <param name="fallback">The game's id, such as "song".</param>
    public CategoryPicture(string fallback)
    {
        this.fallback = fallback;
        Clips = true;
    }

    /// <summary>A category's key, or "random", "custom" and "search".</summary>
    public string Key
    {
        get => key;
        set
        {
            key = value;
            Clear();
            if (IsBuiltIn(value))
                Add(new Sprite($"category/{value}"));
            else if (user.guess.tex.GetValueOrDefault(value) is { } picture)
                Add(new Texture { Image = picture });
            else
                Add(new Sprite($"game/{fallback}"));
        }
    }

    /// <summary>Whether a key may become part of a file's name.</summary>
    public static bool IsSafeInFileName(string key) =>
        key.Length is > 0 and <= 64 && key.All(c => char.IsAsciiLetterOrDigit(c) || c is '_' or '-');

    public static bool IsBuiltIn(string key) => IsSafeInFileName(key) && Assets.Find($"category/{key}.svg") != null;

    /// <summary>Fills the window, whose shape may be another one, and cuts off what stands out.</summary>
    protected override void ArrangeChildren()
    {
        var height = Math.Max(Size.Y, Size.X / AspectRatio);
        foreach (var picture in Children.OfType<Widget>())
            PlaceChild(picture, default, new(height * AspectRatio, height));
    }
}
