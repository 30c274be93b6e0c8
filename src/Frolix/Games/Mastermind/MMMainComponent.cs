using Frolix.Framework;

namespace Frolix.Games.Mastermind;

sealed class MMMainComponent() : OnlineMainComponent(MM.Online);
