using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>Gives what it holds other colours than those of the screen around it.</summary>
sealed class HuedPanel(Hue hue) : Panel, IHued
{
    public Hue Hue => hue;
}
