using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A widget with one main text. Set its Key, or its Text if the text isn't in the text table.</summary>
public interface ICaptioned
{
    Label Label { get; }
}

public static class Captions
{
    extension(ICaptioned widget)
    {
        public string Key
        {
            get => widget.Label.Key;
            set => widget.Label.Key = value;
        }

        /// <summary>The values for "$1" to "$5" in the text.</summary>
        public object?[] Arguments
        {
            get => widget.Label.Arguments;
            set => widget.Label.Arguments = value;
        }

        /// <summary>A text that isn't in the text table, for example a name or number.</summary>
        public string Text
        {
            get => widget.Label.Text;
            set => widget.Label.Text = value;
        }
    }
}
