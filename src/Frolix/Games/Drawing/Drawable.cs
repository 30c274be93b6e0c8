namespace Frolix.Games.Drawing;

/// <summary>The canvas of the drawing games.</summary>
public partial class Drawable;
