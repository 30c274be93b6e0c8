namespace Frolix.Framework;

partial class Drawable
{
    /// <summary>One segment of a pencil stroke, or the undoing of a stroke. Pixels count from the bottom left corner.</summary>
    public struct Step
    {
        /// <summary>The pixel where the segment starts, and from there to its end.</summary>
        public int x, y, x2, y2;

        /// <summary>The pen's radius.</summary>
        public int w;

        /// <summary>The colour, 0 to 1.</summary>
        public float r, g, b;

        /// <summary>When it was drawn, on the server's clock, and when it is drawn in a replay; milliseconds.</summary>
        public double time, replayTime;

        /// <summary>The stroke it belongs to, from 1; 0 or less undoes the stroke with the opposite number.</summary>
        public int stroke;
    }
}
