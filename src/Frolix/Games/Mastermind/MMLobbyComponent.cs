using Frolix.Online;

namespace Frolix.Games.Mastermind;

sealed class MMLobbyComponent() : OnlineLobbyComponent(MM.Online);
