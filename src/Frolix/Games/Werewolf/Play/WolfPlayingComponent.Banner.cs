using Frolix.Services;

namespace Frolix.Games.Werewolf;

partial class WolfPlayingComponent : IBannerScreen
{
    /// <summary>While players sleep, wait or listen, and look at nothing else.</summary>
    bool IBannerScreen.WantsBanner => !notebook.IsOpen && !comp_deck.IsOpen && (go_suspend.Active || go_eyes.Active
        || state is DescState.day_speak_end or DescState.knight_reveal or DescState.day_resolve_speak_end
        || state == DescState.day_speak && iconState == IconState.day_speak || state == DescState.day_resolve_speak && iconState == IconState.day_resolve_speak);
}
