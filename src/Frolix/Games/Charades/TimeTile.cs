using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Charades;

/// <summary>A button with a time for the round.</summary>
sealed class TimeTile : ChoiceTile
{
    readonly Label number, unit;

    public TimeTile(int seconds)
    {
        Seconds = seconds;
        Name = $"btn_{seconds}";
        Add(number = new Label { Text = seconds.ToString(CultureInfo.InvariantCulture), FontSize = 150, Heavy = true });
        Add(unit = new Label("Guess_Settings_seconds") { FontSize = Theme.Body });
        OnAppearanceChanged();
    }

    public int Seconds { get; }

    protected override void ArrangeChildren()
    {
        PlaceChild(number, new Vector2(0, 24), new Vector2(Size.X - 24, 180));
        PlaceChild(unit, new Vector2(0, 52 - Size.Y / 2), new Vector2(Size.X - 24, 48));
    }
}
