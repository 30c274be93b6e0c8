using Frolix.Framework;

namespace Frolix.Games.Mastermind;

sealed class MMLobbyComponent() : OnlineLobbyComponent(MM.Online);
