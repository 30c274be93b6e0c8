using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A panel whose content has other colours than the rest of the screen.</summary>
sealed class HuedPanel(Hue hue) : Panel, IHued
{
    public Hue Hue => hue;
}
