using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Charades;

/// <summary>A length of a round to choose.</summary>
sealed class TimeTile : Pressable
{
    readonly Label number, unit;

    public TimeTile(int seconds)
    {
        Seconds = seconds;
        Name = $"btn_{seconds}";
        Add(number = new Label { Text = seconds.ToString(CultureInfo.InvariantCulture), FontSize = 150, Heavy = true });
        Add(unit = new Label("Guess_Settings_seconds") { FontSize = Theme.Body });
        FaceMoved();
    }

    public int Seconds { get; }

    public bool IsChosen
    {
        get;
        set
        {
            if (field == value)
                return;
            Show(ref field, value);
            FaceMoved();
        }
    }

    ButtonKind Kind => IsChosen ? ButtonKind.Good : ButtonKind.Soft;

    float Sunk => Pressing * (Theme.Ledge - 2);

    protected override void FaceMoved()
    {
        number.Shift = unit.Shift = new Vector2(0, -Sunk);
        number.Colour = unit.Colour = ButtonColours.Of(Kind).Text;
    }

    protected override void ArrangeChildren()
    {
        PlaceChild(number, new Vector2(0, 24), new Vector2(Size.X - 24, 180));
        PlaceChild(unit, new Vector2(0, 52 - Size.Y / 2), new Vector2(Size.X - 24, 48));
    }

    protected override void Draw(Painter p)
    {
        var colours = ButtonColours.Of(Kind);
        p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.Ledge, colours.Ledge);
        p.Box(0, Sunk, Size.X, Size.Y, Theme.PanelRadius, colours.Shown(Kind, Pointing, Pressing));
        DrawFocus(p, Theme.PanelRadius, Theme.Ledge);
    }
}
