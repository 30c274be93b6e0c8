using System.Numerics;
using Frolix.Engine;

namespace Frolix.Shell;

/// <summary>
/// Lays the stalls out in lines of the same length, so many that they get as large as the window allows.
/// One that may be wide takes the place that would stay empty.
/// </summary>
sealed class StallStreet : Widget
{
    const float Gap = 28, LineGap = 30, UsualWidth = 440, MostWidth = 516, MostHeight = 570, LeastHeight = 530;
    const int MostInLine = 6;

    /// <summary>Stalls are squeezed to this share of their usual size. More of them get smaller as a whole, with their texts.</summary>
    const float Tightest = .8f;

    protected override bool IsDrawn => false;

    protected override bool SettlesScale => true;

    protected override void ArrangeChildren()
    {
        var stalls = Children.OfType<StallCard>().Where(c => c.Active).ToList();
        var lines = Math.Max(1, (stalls.Count + MostInLine - 1) / MostInLine);
        while (ScaleIn(lines + 1) > Math.Max(ScaleIn(lines), Tightest))
            lines++;

        var columns = Columns(lines);
        Zoom = Math.Max(Math.Min(1, ScaleIn(lines) / Tightest), ScaleIn(lines));
        var area = Size / Zoom;
        var width = Math.Min(lines == 1 ? UsualWidth : MostWidth, (area.X + Gap) / columns - Gap);
        var height = Math.Min(MostHeight, (area.Y + LineGap) / lines - LineGap);

        var wide = columns * lines == stalls.Count ? null : stalls.Find(s => s.Stall.IsWide) ?? stalls[^1];
        if (wide != null)
        {
            stalls.Remove(wide);
            stalls.Insert(columns, wide);
        }

        var place = 0;
        foreach (var stall in stalls)
        {
            var (line, column) = Math.DivRem(place, columns);
            var takes = stall == wide ? 2 : 1;
            place += takes;
            var at = new Vector2(column + (takes - columns) / 2f, (lines - 1) / 2f - line)
                * new Vector2(width + Gap, height + LineGap);
            PlaceChild(stall, at, new Vector2(takes * (width + Gap) - Gap, height));
        }

        int Columns(int lines) => Math.Max(1, (stalls.Count + lines - 1) / lines);

        float ScaleIn(int lines) => Math.Min(
            (Size.X + Gap) / Columns(lines) / (UsualWidth + Gap),
            (Size.Y + LineGap) / lines / (LeastHeight + LineGap));
    }
}
