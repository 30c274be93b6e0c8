using Frolix.Services;

namespace Frolix.Games.Werewolf;

partial class WolfPlayingComponent : IBannerScreen
{
    /// <summary>Adverts are allowed only while players sleep, wait or listen, and look at nothing else.</summary>
    bool IBannerScreen.WantsBanner =>
        !notebook.IsOpen && !comp_deck.IsOpen && (go_suspend.Active || go_eyes.Active || IsListening);

    bool IsListening => state switch
    {
        DescState.day_speak => iconState == IconState.day_speak,
        DescState.day_resolve_speak => iconState == IconState.day_resolve_speak,
        DescState.day_speak_end or DescState.knight_reveal or DescState.day_resolve_speak_end => true,
        _ => false,
    };
}
