using Frolix.Online;

namespace Frolix.Games.Drawing;

sealed class DrawMainComponent() : OnlineMainComponent(Draw.Online, Draw.Phone);
