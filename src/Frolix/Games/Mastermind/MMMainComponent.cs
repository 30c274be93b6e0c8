using Frolix.Online;

namespace Frolix.Games.Mastermind;

sealed class MMMainComponent() : OnlineMainComponent(MM.Online);
