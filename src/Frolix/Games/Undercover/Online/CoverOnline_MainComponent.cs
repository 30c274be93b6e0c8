using Frolix.Online;

namespace Frolix.Games.Undercover;

sealed class CoverOnline_MainComponent() : OnlineMainComponent(CoverOnline.Online);
