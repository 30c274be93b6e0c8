using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Shell;

/// <summary>The title: the crew waits behind the counter for somebody to play.</summary>
public sealed class TitleComponent : GenericMenuViewComponent
{
    const float CounterTop = 880;
    const string Arrival = "arrive";

    TitleSign sign = null!;
    ProfileButton? btn_profile;
    PrimaryButton btn_start = null!;
    GhostButton btn_locale = null!;

    protected override Widget Layout()
    {
        sign = new TitleSign();
        var crew = new TitleCrew { Y = -56 - TitleCrew.Hidden };
        var life = new CrewLife(crew);
        var background = new BGController { bgAnimations = { life } };
        return new StagePanel
        {
            Glow = new(0, 560),
            LeastWidth = Theme.LeastStageWidth,
            Components = [background, life],
            Content = [crew],
            Counter = new Counter(CounterTop, isThick: true)
            {
                Children =
                [
                    .. Left(),
                    btn_start = new PrimaryButton("Title_btn_start", "play") { Name = "btn_start", Width = 700, Height = 150 },
                    new Row { Anchor = Anchor.Right, Gap = Theme.Gap4, Children = [.. Right()] },
                ],
            },
            Children = [sign],
            Tweens =
            {
                // Not part of the transition: the button answers while they are still coming.
                [Arrival] =
                [
                    Tween.Shift(sign.Awning, new Vector2(0, 120), Vector2.Zero, Motion.Scene),
                    Tween.Pop(sign.Logo, .8f),
                    .. crew.Members.Select((m, i) => Tween.Shift(m, new Vector2(0, -150), Vector2.Zero, Motion.Scene, .035f * i, Ease.Pop)),
                ],
            },
        };

        IEnumerable<Widget> Left()
        {
            if (Views.Exist(UIView.Profile))
                yield return btn_profile = new ProfileButton { Anchor = Anchor.Left };
        }

        IEnumerable<Widget> Right()
        {
            yield return btn_locale = new GhostButton(icon: "language") { Name = "btn_locale", Height = 84, Tapped = () => user.menu.Title_SetLocale() };
            yield return new IconButton("settings", size: 84) { Type = nameof(UIBtn.Settings) };
        }
    }

    protected override void addListeners()
    {
        base.addListeners();
        LocaleController.OnUpdatedLocale += ShowRegion;
        UserDataController.UpdatedName += ShowProfile;
    }

    protected override void removeListeners()
    {
        base.removeListeners();
        LocaleController.OnUpdatedLocale -= ShowRegion;
        UserDataController.UpdatedName -= ShowProfile;
    }

    void ShowRegion()
    {
        btn_locale.Active = Views.Exist(UIView.Locale) && user.locale.l_entries.Count > 1;
        btn_locale.Key = "Title_locale_" + user.locale.currentLocale;
    }

    void ShowProfile() => btn_profile?.Refresh();

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        btn_start.Tapped = () => user.menu.Title_Tap();
        ShowRegion();
        ShowProfile();
        go_root!.Tweens.Reset(Arrival);
    }

    protected override void OnBeginShowStartTweens()
    {
        base.OnBeginShowStartTweens();
        go_root!.Tweens.Play(Arrival);
        sign.Light();
    }
}
