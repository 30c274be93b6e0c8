using Frolix.Engine;

namespace Frolix.Games.Charades;

/// <summary>The picture of a category: from the app, or else downloaded. If there is none, it is the game's picture.</summary>
sealed class CategoryPicture : Panel
{
    /// <summary>The width of all pictures, divided by their height.</summary>
    public const float AspectRatio = 1.5f;

    readonly string fallback;
    string key = "";

    /// <param name="fallback">The game's id, such as "song".</param>
    public CategoryPicture(string fallback)
    {
        this.fallback = fallback;
        Clips = true;
    }

    /// <summary>A category's key, "random", "custom" or "search".</summary>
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

    /// <summary>Whether a key can safely be used in a file name.</summary>
    public static bool IsSafeInFileName(string key) =>
        key.Length is > 0 and <= 64 && key.All(c => char.IsAsciiLetterOrDigit(c) || c is '_' or '-');

    public static bool IsBuiltIn(string key) => IsSafeInFileName(key) && Assets.Find($"category/{key}.svg") != null;

    /// <summary>Fills the widget, and crops the picture if the widget has another shape.</summary>
    protected override void ArrangeChildren()
    {
        var height = Math.Max(Size.Y, Size.X / AspectRatio);
        foreach (var picture in Children.OfType<Widget>())
            PlaceChild(picture, default, new(height * AspectRatio, height));
    }
}
