using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>
/// The area for the player's work.
/// Work that is handed in is shown smaller until all players are done. Then the next work moves in from the left.
/// </summary>
sealed class PhoneDesk : Widget
{
    /// <summary>
    /// The scale of work that is handed in. With many players it is smaller, because their faces need space below.
    /// </summary>
    const float AsideScale = .6f, AsideScaleForMany = .5f;

    const float OffscreenDistance = 2400;

    readonly Panel go_work = new();
    readonly Widget go_cover;
    readonly PhonePlayers players = new(9, 184, isLarge: true);
    bool isHandedIn;

    public PhoneDesk()
    {
        Width = 1512;
        Height = 756;
        go_work.Tweens["aside"] = [Tween.Value(go_work, PutAside, Motion.Scene, ease: Ease.Out)];
        go_work.Tweens["back"] = [Tween.Value(go_work, t => PutAside(1 - t), Motion.Scene, ease: Ease.Pop)];
        Add(go_work);
        Add(go_cover = new Column
        {
            Anchor = Anchor.FillBottom, Gap = Theme.Gap4, Y = 4, Active = false,
            Children = [new Label("Draw_Phone_Playing_cover") { FontSize = Theme.H2, Heavy = true }, players],
        });
    }

    public bool IsHandedIn
    {
        get => isHandedIn;
        set
        {
            if (isHandedIn == value)
                return;
            isHandedIn = go_cover.Active = value;
            go_work.Tweens.StopAll();
            go_work.Tweens.Play(value ? "aside" : "back");
            if (!value)
                return;
            go_cover.Alpha = 0;
            Tween.Fade(go_cover, 0, 1, Motion.Move, delay: Motion.Quick).Play();
        }
    }

    /// <param name="t">0 for the full size, 1 for work that is handed in.</param>
    void PutAside(float t)
    {
        var scale = 1 - t * (1 - (players.NeedsTwoRows ? AsideScaleForMany : AsideScale));
        go_work.Scale = new Vector2(scale);
        go_work.Shift = new Vector2(0, Height * (1 - scale) / 2);
    }

    public void ShowPlayers() => players.Show();

    public void AddWork(Widget work)
    {
        work.Active = false;
        go_work.Add(work);
    }

    /// <summary>Moves the work out to the right, to the next player.</summary>
    public void MoveOut(float t) => Shift = new Vector2(OffscreenDistance * Ease.In(t), 0);

    /// <summary>Moves the next work in from the left.</summary>
    public void MoveIn(float t) => Shift = new Vector2(-OffscreenDistance * (1 - Ease.Out(t)), 0);

    public void Reset()
    {
        isHandedIn = go_cover.Active = false;
        go_work.Tweens.StopAll();
        PutAside(0);
    }
}
