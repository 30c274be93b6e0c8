using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Tools;

/// <summary>
/// One to six dice in a tray. Throws are simulated, so the numbers on top of the resting dice are the result.
/// </summary>
sealed class DiceComponent : GenericMenuViewComponent
{
    const int def = 5, max = 6;

    // The unit of length is the edge of a die.
    readonly Range_Float range_x = new(-4.2f, 4.2f), range_y = new(-1.6f, 1.6f);
    const float z = 2.5f;

    readonly Range_Float force_x = new(-8, 8), force_y = new(-8, 8), force_z = new(14, 20);
    readonly Range_Float torque_x = new(-4, 4), torque_y = new(-4, 4), torque_z = new(-4, 4);

    /// <summary>
    /// The point at which throws push the dice. It is the middle of the floor, so that dice near the walls tumble more.
    /// </summary>
    readonly Vector3 trans_pos = Vector3.Zero;

    readonly DiceTray trans_parent = new();
    DiceView view = null!;
    PaperButton btn_remove = null!, btn_add = null!;

    /// <summary>In the order in which they were added.</summary>
    public IReadOnlyList<DiceComponent_Dice> l_dices => trans_parent.Dice;

    /// <summary>The number of dice that the user wants.</summary>
    public int count { get; private set; }

    public bool IsResting => trans_parent.IsResting;

    protected override Widget Layout() => new StagePanel(Theme.Game("dice"))
    {
        Top = new TopBar("common_btn_dice")
        {
            Subtitle = { Key = "Dice_hint" },
            BackButton = { Type = nameof(UIBtn.Back), Active = true },
        },
        Counter = new Counter
        {
            Children =
            [
                // Each button keeps its place if the other is hidden, so that quick taps don't hit the wrong one.
                btn_remove = new PaperButton("Dice_btn_remove", "minus") { Anchor = Anchor.Left, Width = 330, Tapped = Remove },
                btn_add = new PaperButton("Dice_btn_add", "plus") { Anchor = Anchor.Left, X = 330 + Theme.Gap4, Width = 330, Tapped = Add },
                new PrimaryButton("Dice_btn_draw", "dice")
                {
                    Anchor = Anchor.Right, Height = 112, Width = 430,
                    Silent = true, Tapped = AddForce,
                },
            ],
        },
        Children =
        [
            view = new DiceView
            {
                Anchor = Anchor.Fill, Margin = new Edges(Theme.ScreenMargin, DiceView.TopMargin, Theme.ScreenMargin, 258),
                Dice = l_dices,
                DieTapped = ToggleLock,
            },
        ],
    };

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        if (l_dices.Count > 0)
            return;
        count = def;
        UpdateDices();
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (!isShowing || trans_parent.IsResting)
            return;
        trans_parent.Advance(Clocks.UnscaledDelta, 1 / 60f);
        view.Redraw();
    }

    protected override void OnDestroy()
    {
        trans_parent.Dispose();
        base.OnDestroy();
    }

    public void Add()
    {
        count++;
        UpdateDices();
    }

    public void Remove()
    {
        count--;
        UpdateDices();
    }

    /// <summary>Adds or removes dice until their number is right.</summary>
    void UpdateDices()
    {
        while (l_dices.Count > count)
            trans_parent.Remove(l_dices[^1]);
        while (l_dices.Count < count)
            trans_parent.Add(FreePosition(), Quaternion.CreateFromYawPitchRoll(Angle(), Angle(), Angle()));
        btn_remove.Active = count > 1;
        btn_add.Active = count < max;
        view.Redraw();

        static float Angle() => JUtils.Random.Next(0, MathF.Tau);
    }

    /// <summary>
    /// A position above the floor that is far enough from all dice. Two dice in the same place would burst apart.
    /// </summary>
    Vector3 FreePosition()
    {
        var position = RandomPosition();
        for (var tries = 0; tries < 50 && l_dices.Any(die => Vector3.Distance(die.Position, position) < 1.6f); tries++)
            position = RandomPosition();
        return position;

        Vector3 RandomPosition() => new(range_x.Randomize(), range_y.Randomize(), z);
    }

    void ToggleLock(DiceComponent_Dice die)
    {
        die.Lock(!die.locked);
        trans_parent.Wake();
        view.Redraw();
    }

    /// <summary>Throws the dice that aren't locked.</summary>
    public void AddForce()
    {
        if (l_dices.All(die => die.locked))
        {
            Motion.Shake(view);
            return;
        }

        AudioSet.playSFX("dice");
        foreach (var die in l_dices)
        {
            var force = new Vector3(force_x.Randomize(), force_y.Randomize(), force_z.Randomize());
            die.Throw(force, trans_pos, new Vector3(torque_x.Randomize(), torque_y.Randomize(), torque_z.Randomize()));
        }
        trans_parent.Wake();
    }
}
