using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Voice;

namespace Frolix.Shell;

/// <summary>
/// The game chooser: a street of stalls. A tap turns a stall round and shows the ways into its game; every other one turns back. Now
/// and then one of the pictures in the stalls comes to life.
/// </summary>
public sealed partial class ChooseGameComponent : GenericMenuViewComponent
{
    /// <summary>How long a stall stays open without another choice, in seconds.</summary>
    const float OpenTime = 5;

    /// <summary>How long a stall takes to turn round.</summary>
    const float TurnTime = .42f;

    /// <summary>Groups that are opened and closed from where they stand.</summary>
    static readonly string[] Simple = ["1", "2", "3", "4", "8", "5"];

    /// <summary>The panels of the tools' stall, of which one takes the other's place.</summary>
    static readonly string[] Tools = ["6", "6b", "6ba", "6bb"];

    /// <summary>Which views can be entered; games without any are not shown.</summary>
    internal Func<UIView, bool> Offers { get; init; } = Views.Exist;

    Panel panel = null!;
    StallStreet grid_games = null!;
    StallCard? go_wolf, go_rm;
    UITweenerAnimation choose_anim = null!;
    StreetLife life = null!;
    float f_idle;
    int i_chose;

    protected override Widget Layout()
    {
        grid_games = new StallStreet { Anchor = Anchor.Fill, Children = [.. MakeStalls()] };
        life = new StreetLife([.. grid_games.Tree().OfType<ILivingPicture>()]);
        BGController.Instance?.bgAnimations.Add(life);
        panel = new Panel { Name = "btn_fade", Touchable = true, Tapped = () => PlayAnim(""), Children = [grid_games] };
        var screen = new StagePanel
        {
            Glow = new(0, 700),
            LeastWidth = Theme.LeastStageWidth,
            Components = [life],
            Top = new TopBar("ChooseGame_title")
            {
                BackButton = { Type = nameof(UIBtn.Back), Active = true },
                Right = [VoiceButtons.ForMenus(), new IconButton("player") { Type = nameof(UIBtn.Profile) }, new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
            },
            Content = [panel],
        };
        choose_anim = screen.Tweens;
        foreach (var stall in grid_games.Children.OfType<StallCard>())
            foreach (var back in stall.Backs)
                choose_anim[back.Name] = [Tween.Value(stall, t => stall.Turn(back, t), TurnTime)];
        return screen;
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        if (go_wolf != null)
            go_wolf.Active = !user.envars.Contains("wolf_disabled", "true");
        if (go_rm != null)
            go_rm.Active = !user.envars.Contains("rm_disabled", "true");
        ResetAnims();
        // They come in from the side.
        JUtils.ScrollTo(panel, new Vector2(-Math.Max(2260, Object.Scene!.Width), 0), immediate: true);
        life.Begin();
    }

    protected override void OnBeginShowStartTweens()
    {
        base.OnBeginShowStartTweens();
        JUtils.ScrollTo(panel, Vector2.Zero, immediate: false, strength: 9);
    }

    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        foreach (var group in Simple)
            Play(group, open: false);
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (!isShowing || f_idle <= 0)
            return;
        f_idle -= Clocks.UnscaledDelta;
        // The tools stay open: one often needs another of them.
        if (f_idle <= 0 && i_chose != 6)
            Play(i_chose.ToString(System.Globalization.CultureInfo.InvariantCulture), open: false);
    }

    /// <summary>Turns a stall to this side and all others to the front; none when the name is empty.</summary>
    public void PlayAnim(string name)
    {
        foreach (var group in Simple)
            Play(group, group == name);
        if (!Tools.Contains(name))
        {
            foreach (var group in Tools)
                Play(group, open: false);
            return;
        }
        Stall(name)?.Leave(forFront: false);
        foreach (var group in Tools)
            if (group != name && choose_anim.Contains(group))
                choose_anim.Reset(group);
        choose_anim.Play(name);
    }

    /// <summary>Moves on from where the stall stands.</summary>
    void Play(string group, bool open)
    {
        if (!choose_anim.Contains(group))
            return;
        Stall(group)?.Leave(forFront: true);
        choose_anim.Play(group, open, reset: false);
    }

    StallCard? Stall(string group) => grid_games.Children.OfType<StallCard>().FirstOrDefault(s => s.Backs.Any(b => b.Name == group));

    /// <summary>Shows every stall's front at once.</summary>
    public void ResetAnims()
    {
        foreach (var group in Simple.Concat(Tools))
            if (choose_anim.Contains(group))
                choose_anim.Reset(group);
    }

    void Choose(string group, int chose)
    {
        PlayAnim(group);
        f_idle = OpenTime;
        i_chose = chose;
    }
}
