using Frolix.Online;

namespace Frolix.Games.Drawing;

sealed class DrawLobbyComponent() : OnlineLobbyComponent(Draw.Online, Draw.Phone);
