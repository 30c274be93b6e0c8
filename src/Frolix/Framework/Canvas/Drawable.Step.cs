namespace Frolix.Framework;

partial class Drawable
{
    /// <summary>
    /// A segment of a pencil stroke, or the undoing of a stroke. Coordinates start at the bottom left corner.
    /// </summary>
    public struct Step
    {
        /// <summary>The pixel at which the segment starts, and the distance from there to its end.</summary>
        public int x, y, x2, y2;

        /// <summary>The pen's radius.</summary>
        public int w;

        /// <summary>Channels of the colour, from 0 to 1.</summary>
        public float r, g, b;

        /// <summary>
        /// When the segment was drawn, by the server's clock, and when a replay draws it. Both in milliseconds.
        /// </summary>
        public double time, replayTime;

        /// <summary>
        /// The stroke that the segment belongs to, from 1.
        /// A negative number undoes the stroke with the opposite number.
        /// </summary>
        public int stroke;
    }
}
