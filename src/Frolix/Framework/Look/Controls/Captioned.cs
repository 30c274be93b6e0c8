using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A widget that shows one main text. Set its Key, or a Text that is not in the text table.</summary>
public interface ICaptioned
{
    Label Label { get; }
}

public static class Captions
{
    extension(ICaptioned widget)
    {
        /// <summary>The text's key.</summary>
        public string Key
        {
            get => widget.Label.Key;
            set => widget.Label.Key = value;
        }

        /// <summary>What "$1" to "$5" in the text stand for.</summary>
        public object?[] Arguments
        {
            get => widget.Label.Arguments;
            set => widget.Label.Arguments = value;
        }

        /// <summary>A text that does not come from the text table: a name, a number.</summary>
        public string Text
        {
            get => widget.Label.Text;
            set => widget.Label.Text = value;
        }
    }
}
