using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// A sentence in which players are shown as tags: "$1" to "$5" of its text stand for <see cref="Arguments"/>, which may be players,
/// lists of players, or anything else that is then written out.
/// </summary>
public sealed class PlayerText : Widget, ILocalised
{
    const float TagGap = 8;
    string key = "", text = "";
    object?[] arguments = [];
    float size = Theme.H3, laidWidth = -1;
    SKColor? colour;
    TextAlign align = TextAlign.Centre;

    public PlayerText(string key = "") => Key = key;

    public string Key
    {
        get => key;
        set
        {
            key = value;
            RefreshText();
        }
    }

    /// <summary>A text that is not in the table.</summary>
    public string Text
    {
        get => text;
        set
        {
            key = "";
            text = value;
            Renew();
        }
    }

    public object?[] Arguments
    {
        get => arguments;
        set
        {
            arguments = value;
            Renew();
        }
    }

    public float FontSize
    {
        get => size;
        set
        {
            size = value;
            Renew();
        }
    }

    /// <summary>Of the words; null for the one that can be read there.</summary>
    public SKColor? Colour
    {
        get => colour;
        set
        {
            colour = value;
            Renew();
        }
    }

    public TextAlign Align
    {
        get => align;
        set
        {
            align = value;
            Renew();
        }
    }

    public void RefreshText()
    {
        if (key.Length == 0)
            return;
        // A label knows how to look a text up, and reports what is missing.
        text = new Label(key).Text;
        Renew();
    }

    void Renew()
    {
        laidWidth = -1;
        Relayout();
    }

    float LineHeight => size * 2.05f;

    /// <summary>The words and tags in their order. A piece that may not begin a line sticks to the one before it.</summary>
    IEnumerable<object> Pieces()
    {
        var rest = text;
        while (rest.Length > 0)
        {
            var mark = rest.IndexOf('$');
            var isArgument = mark >= 0 && mark + 1 < rest.Length && rest[mark + 1] - '1' is var index && index >= 0 && index < arguments.Length;
            var plain = mark < 0 ? rest : rest[..(isArgument ? mark : mark + 1)];
            foreach (var word in plain.Length == 0 ? [] : TextLayout.Words(plain))
                yield return word;
            rest = rest[plain.Length..];
            if (!isArgument)
                continue;
            var argument = arguments[rest[1] - '1'];
            rest = rest[2..];
            if (argument is IEnumerable<PlayerFace> several)
                foreach (var player in several)
                    yield return player;
            else
                yield return argument is PlayerFace one ? one : Convert.ToString(argument, CultureInfo.InvariantCulture) ?? "";
        }
    }

    sealed record Run(object What, float X, float Width);

    List<List<Run>> Break(float width)
    {
        var lines = new List<List<Run>> { new() };
        var x = 0f;
        foreach (var piece in Pieces())
        {
            var wide = piece is PlayerFace player ? new PlayerTag(player, size).Measure().X + 2 * TagGap : Fonts.Width((string)piece, size);
            var mayBreak = piece is not string { Length: > 0 } word || TextLayout.MayBeginLine(word[0]);
            if (x + wide > width + 1 && x > 0 && mayBreak)
            {
                lines.Add([]);
                x = 0;
            }
            // Words in a row are one label.
            if (piece is string more && lines[^1] is [.., { What: string before } last])
                lines[^1][^1] = new Run(before + more, last.X, last.Width + wide);
            else
                lines[^1].Add(new Run(piece, x, wide));
            x += wide;
        }
        return lines;
    }

    protected override Vector2 MeasureContent()
    {
        var lines = Break(HasWidth ? Width : float.PositiveInfinity);
        return new Vector2(lines.Max(l => l.Count == 0 ? 0 : l[^1].X + l[^1].Width), lines.Count * LineHeight);
    }

    protected override float HeightFor(float width) => Break(width).Count * LineHeight;

    protected override void ArrangeChildren()
    {
        if (laidWidth == Size.X)
            return;
        laidWidth = Size.X;
        Clear();
        var lines = Break(Size.X);
        for (var i = 0; i < lines.Count; i++)
        {
            var line = lines[i];
            var free = Size.X - (line.Count == 0 ? 0 : line[^1].X + line[^1].Width);
            var left = -Size.X / 2 + align switch { TextAlign.Left => 0, TextAlign.Right => free, _ => free / 2 };
            foreach (var run in line)
            {
                Widget shown = run.What is PlayerFace player
                    ? new PlayerTag(player, size)
                    : new SurfaceLabel { Text = (string)run.What, FontSize = size, Own = colour, Align = TextAlign.Left };
                var inner = run.What is PlayerFace ? run.Width - 2 * TagGap : run.Width;
                shown.X = left + run.X + run.Width / 2;
                shown.Y = ((lines.Count - 1) / 2f - i) * LineHeight;
                shown.Width = inner + .5f;
                Add(shown);
            }
        }
        base.ArrangeChildren();
    }
}
