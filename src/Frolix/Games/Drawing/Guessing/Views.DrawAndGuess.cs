using Frolix.Games.Drawing;

namespace Frolix.Shell;

static partial class Views
{
    static partial void AddDrawAndGuess()
    {
        AddService(() => new DrawController());
    }
}
