using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Voice;

namespace Frolix.Shell;

/// <summary>The title screen: the crew waits behind the counter for players.</summary>
public sealed class TitleComponent : GenericMenuViewComponent
{
    const string ArrivalTweens = "arrive";

    TitleStage stage = null!;
    CrewAnimator crewAnimator = null!;
    ProfileButton btn_profile = null!;
    PrimaryButton btn_start = null!;
    GhostButton btn_locale = null!;

    protected override Widget Layout()
    {
        stage = new TitleStage(
        [
            btn_profile = new ProfileButton { Anchor = Anchor.Left },
            btn_start = new PrimaryButton("Title_btn_start", "play") { Name = "btn_start", Width = 700, Height = 150 },
            new Row
            {
                Anchor = Anchor.Right, Gap = Theme.Gap4,
                Children =
                [
                    btn_locale = new GhostButton(icon: "language")
                    {
                        Name = "btn_locale",
                        Height = 84,
                        Tapped = () => user.menu.Title_SetLocale(),
                    },
                    VoiceButtons.ForMenus(84),
                    new IconButton("settings", size: 84) { Type = nameof(UIBtn.Settings) },
                ],
            },
        ]);

        // These tweens aren't part of the transition, so that the button works while they run.
        stage.Tweens[ArrivalTweens] =
        [
            Tween.Shift(stage.Sign.Awning, new Vector2(0, 120), Vector2.Zero, Motion.Scene),
            Tween.Pop(stage.Sign.Logo, .8f),
            .. stage.Crew.Members.Select((m, i) => Tween.Shift(m, new Vector2(0, -150), Vector2.Zero, Motion.Scene, .035f * i, Ease.Pop)),
        ];

        crewAnimator = stage.Add(new CrewAnimator(stage.Crew));
        BGController.Instance?.bgAnimations.Add(crewAnimator);
        return stage;
    }

    protected override void addListeners()
    {
        base.addListeners();
        user.regions.OnUpdatedLocale += ShowRegion;
        user.data.UpdatedName += ShowProfile;
    }

    protected override void removeListeners()
    {
        base.removeListeners();
        user.regions.OnUpdatedLocale -= ShowRegion;
        user.data.UpdatedName -= ShowProfile;
    }

    void ShowRegion()
    {
        btn_locale.Active = user.regions.l_entries.Count > 1;
        btn_locale.Key = "Title_locale_" + user.regions.currentLocale;
        // The default name depends on the language of the region.
        ShowProfile();
    }

    void ShowProfile() => btn_profile.Refresh();

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        btn_start.Tapped = () => user.menu.Title_Tap();
        ShowRegion();
        stage.Tweens.Reset(ArrivalTweens);
    }

    protected override void OnBeginShowStartTweens()
    {
        base.OnBeginShowStartTweens();
        stage.Tweens.Play(ArrivalTweens);
        stage.Sign.TurnOnLamps();
        crewAnimator.Greet();
    }
}
