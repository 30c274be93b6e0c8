using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Shell;

static partial class Views
{
    /// <summary>
    /// Lists what the games lack, for example screens and texts, and where to add it.
    /// The chooser logs each entry as an error.
    /// </summary>
    public static IEnumerable<string> Faults() =>
        Stalls.SelectMany(Faults)
            .Concat(OnlineGame.All.SelectMany(Faults))
            .Distinct();

    static IEnumerable<string> Faults(Stall stall)
    {
        foreach (var fault in Colours(stall.Art).Concat(Texts(stall.Key, $"{stall.Key}_desc")))
            yield return fault;
        foreach (var button in stall.Buttons.Concat(stall.Backs.SelectMany(back => back.Buttons)))
        {
            if (button.TargetBack.Length == 0 && !HasScreen(button.TargetView))
                yield return
                    $"The stall {stall.Name} leads to the view {button.TargetView}, which has no screen: add it in the game's Views file.";
            if (button.Key.Length > 0)
            {
                foreach (var fault in Texts(button.Key))
                    yield return fault;
            }
        }
    }

    static IEnumerable<string> Faults(OnlineGame game)
    {
        var name = $"The online game {game.Game}";
        if (game.CreateRules == null)
            yield return $"{name} has no rules: set CreateRules.";
        if (game.EndedStatus == Room.Wolf.StatusID.none || game.EndState == Room.Wolf.StateID.none)
            yield return $"{name} must set EndState and EndedStatus. Otherwise players can't return to the lobby after a game.";
        if (game.CreateGuidePages().Count == 0)
            yield return $"{name} has no guide: set CreateGuidePages. Otherwise its first screen shows an empty page.";

        UIView[] views =
        [
            game.Main,
            .. game.ChooseView == null
                ? [game.Lobby, game.Setting, game.Playing]
                : game.BackSteps.SelectMany(step => step.From.Prepend(step.To)),
        ];
        foreach (var view in views.Where(view => !HasScreen(view)))
        {
            yield return view == UIView.None
                ? $"{name} must set all of its views: Main, Lobby, Setting and Playing."
                : $"{name} has no screen for its view {view}: add it in the game's Views file.";
        }

        string[] keys =
        [
            game.Title, game.ShareTitleKey, game.ShareTitleWithoutHostKey, game.ShareTextKey,
            $"{game.InvitationTextPrefix}_dlink_join", $"{game.InvitationTextPrefix}_dlink_join_unknown",
            game.RedirectTextKey, game.RejoinTextKey,
            .. game.Choices.SelectMany(choice => (string[])
                [
                    choice.Key, $"{choice.Key}_short", choice.DescriptionKey, choice.InfoKey,
                    .. choice.Values.Select(value => value.Key)
                ]),
            .. game.CreateGuidePages().SelectMany(page => page.Tree()).OfType<Label>().Select(label => label.Key),
        ];
        foreach (var fault in Colours(game.Art).Concat(Texts(keys.Where(key => key.Length > 0))))
            yield return fault;

        var pictures = game.CreateGuidePages().SelectMany(page => page.Tree()).OfType<Sprite>().Select(sprite => sprite.Image);
        foreach (var picture in pictures.Prepend($"game/{game.Art}"))
            if (Assets.Find($"{picture}.svg") == null)
                yield return $"{name} has no picture assets/{picture}.svg.";
    }

    static IEnumerable<string> Colours(string art) =>
        Theme.Games.Any(hue => hue.Id == art) ? [] : [$"Theme.Games has no colours called {art}."];

    static IEnumerable<string> Texts(params IEnumerable<string> keys) =>
        keys.Where(key => user.texts.Find(key) == null).Select(key => $"assets/texts/texts.csv has no text {key}.");
}
