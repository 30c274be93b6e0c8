using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Voice;

namespace Frolix.Shell;

/// <summary>
/// The game chooser: a street of stalls. A tap flips a stall and shows the buttons that lead into its game,
/// while the other stalls close. From time to time, one of the pictures in the stalls moves.
/// </summary>
public sealed partial class ChooseGameComponent : GenericMenuViewComponent
{
    /// <summary>Seconds after which an open stall closes automatically.</summary>
    const float OpenTime = 5;

    /// <summary>Seconds that a stall needs to flip.</summary>
    const float TurnTime = .42f;

    TopBar topBar = null!;
    Panel panel = null!;
    StallStreet grid_games = null!;
    UITweenerAnimation choose_anim = null!;
    StallAnimator stallAnimator = null!;
    float f_idle;

    /// <summary>The name of the back that was opened last.</summary>
    string openedBack = "";

    protected override Widget Layout()
    {
        foreach (var fault in Views.Faults())
            Log.Error(fault);

        grid_games = new StallStreet { Anchor = Anchor.Fill, Children = [.. Views.Stalls.Select(CreateCard)] };
        stallAnimator = new StallAnimator([.. grid_games.Tree().OfType<IAnimatedPicture>()]);
        BGController.Instance?.bgAnimations.Add(stallAnimator);
        panel = new Panel { Name = "btn_fade", Touchable = true, Tapped = () => PlayAnim(""), Children = [grid_games] };

        var screen = new StagePanel
        {
            Glow = new(0, 700),
            MinWidth = Theme.MinStageWidth,
            Components = [stallAnimator],
            Top = topBar = new TopBar("ChooseGame_title")
            {
                BackButton = { Type = nameof(UIBtn.Back), Active = true },
                Right =
                [
                    VoiceButtons.ForMenus(),
                    new IconButton("player") { Type = nameof(UIBtn.Profile) },
                    new IconButton("settings") { Type = nameof(UIBtn.Settings) },
                ],
            },
            Content = [panel],
        };

        choose_anim = screen.Tweens;
        foreach (var stall in Stalls)
            foreach (var back in stall.Backs)
                choose_anim[back.Name] = [Tween.Value(stall, t => stall.SetOpenProgress(back, t), TurnTime)];
        return screen;
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        foreach (var stall in Stalls)
            stall.Active = !user.envars.Contains(stall.Stall.DisabledVariable, "true");
        ResetAnims();
        // The stalls enter from the side.
        JUtils.ScrollTo(panel, new Vector2(-Math.Max(2260, Object.Scene!.Width), 0), immediate: true);
        stallAnimator.Begin();
    }

    protected override void OnBeginShowStartTweens()
    {
        base.OnBeginShowStartTweens();
        JUtils.ScrollTo(panel, Vector2.Zero, immediate: false, strength: 9);
    }

    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        foreach (var stall in Stalls.Where(HasOneBack))
            Close(stall);
    }

    protected override void OnStep()
    {
        base.OnStep();
        var isOpen = isShowing && Stalls.Any(stall => stall.IsOpen);
        topBar.BackButton.Btn.Enabled = !isOpen;
        if (isOpen && topBar.BackButton.Btn.IsBackPressed)
            PlayAnim("");

        if (!isShowing || f_idle <= 0)
            return;
        f_idle -= Clocks.UnscaledDelta;
        if (Stalls.FirstOrDefault(stall => HasBack(stall, openedBack)) is not { } open)
            return;
        // The stall stays open while the mouse points at it or the player uses the keyboard.
        if (open.HasKeyboardFocus || Platform.Current.Input.IsPointingAt(open) || Platform.Current.Input.IsPressed(Key.Tab))
            f_idle = OpenTime;
        // A stall with several backs stays open, because players often need another of them. The tools are an example.
        if (f_idle <= 0 && HasOneBack(open))
            Close(open);
    }

    IEnumerable<StallCard> Stalls => grid_games.Children.OfType<StallCard>();

    static bool HasOneBack(StallCard stall) => stall.Backs.Count == 1;

    static bool HasBack(StallCard stall, string back) => stall.Backs.Any(b => b.Name == back);

    /// <summary>Flips a stall to this back, and closes all others. Closes all stalls if the name is empty.</summary>
    public void PlayAnim(string back)
    {
        foreach (var stall in Stalls)
        {
            if (!HasBack(stall, back))
            {
                Close(stall);
                continue;
            }
            stall.SetStartSide(alwaysFront: HasOneBack(stall));
            foreach (var other in stall.Backs.Where(b => b.Name != back))
                choose_anim.Reset(other.Name);
            choose_anim.Play(back, true, reset: !HasOneBack(stall));
        }
    }

    /// <summary>Flips a stall to its front, from its current position.</summary>
    void Close(StallCard stall)
    {
        foreach (var back in stall.Backs)
        {
            stall.SetStartSide(alwaysFront: true);
            choose_anim.Play(back.Name, false, reset: false);
        }
    }

    /// <summary>Shows the fronts of all stalls immediately.</summary>
    public void ResetAnims()
    {
        foreach (var back in Stalls.SelectMany(stall => stall.Backs))
            choose_anim.Reset(back.Name);
    }

    void OpenBack(string back)
    {
        PlayAnim(back);
        f_idle = OpenTime;
        openedBack = back;
    }
}
