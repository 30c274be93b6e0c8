using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Somebody who has just died. They come into the light as everybody knew them, and then it goes out. In the morning nobody
/// knows yet who it is: then the picture first hangs with its face to the wall.
/// </summary>
sealed class Portrait : Widget
{
    public const float Face = 210, NameHeight = 62;

    const float Skull = 84;
    const float Turning = .4f, Alive = .8f;

    readonly SeatFace face;
    readonly Badge skull;
    readonly Label? name;
    readonly bool secret;
    bool isTurned, isDead;

    /// <param name="secret">It is told only now who they are.</param>
    /// <param name="named">Their name comes with the face.</param>
    public Portrait(PlayerFace player, bool secret, bool named)
    {
        this.secret = secret;
        Bleed = new Edges(60);
        Add(face = new SeatFace(player, Face));
        Add(skull = new Badge(Skull) { Icon = "dead", Fill = Theme.Ink });
        if (named)
            Add(name = new SurfaceLabel { Text = player.Name, FontSize = Theme.Lead, Heavy = true, MayBeCut = true });
        isTurned = !secret;
    }

    /// <summary>Seconds until all is known.</summary>
    public float Length => (secret ? Turning : 0) + Alive + Motion.Scene;

    /// <summary>Runs when the face is seen, and when the light goes out.</summary>
    public Action? Turned, Fell;

    /// <param name="time">Seconds since its turn came; negative before that.</param>
    public void Pose(float time)
    {
        Redraw();
        if (secret)
        {
            var turn = Math.Clamp(time / Turning, 0, 1);
            face.Scale = Motion.Turn(turn);
            if (turn >= .5f && !isTurned)
            {
                isTurned = true;
                Turned?.Invoke();
            }
            if (name != null)
                name.Alpha = Math.Clamp(turn * 4 - 3, 0, 1);
            time -= Turning;
        }
        else
        {
            var came = Math.Clamp(time / Motion.Scene, 0, 1);
            face.Alpha = Math.Min(1, came * 3);
            face.Zoom = Ease.Pop(came);
        }

        Light = isTurned
            ? Math.Clamp((time + Turning) / Motion.Scene, 0, 1) * (1 - Math.Clamp((time - Alive) / Motion.Quick, 0, 1))
            : 0;

        var went = Math.Clamp((time - Alive) / Motion.Scene, 0, 1);
        if (went > 0 && !isDead)
        {
            face.Avatar.Grey = true;
            isDead = true;
            Fell?.Invoke();
        }

        // The blow shakes it.
        face.Rotation = went is > 0 and < 1 ? 7 * (1 - went) * MathF.Sin(went * 14) : 0;
        skull.Alpha = Math.Min(1, went * 4);
        skull.Zoom = 2.4f - 1.4f * Ease.Out(went);
        face.Visible = isTurned;
    }

    float Light { get; set; }

    protected override Vector2 MeasureContent() => new(Face, Face + (name == null ? 0 : NameHeight));

    protected override void ArrangeChildren()
    {
        var middle = name == null ? 0 : NameHeight / 2;
        PlaceChild(face, new Vector2(0, middle), new Vector2(Face));
        PlaceChild(skull, new Vector2(Face / 2 - 16, middle + 16 - Face / 2), new Vector2(Skull));
        if (name != null)
            PlaceChild(name, new Vector2(0, middle - Face / 2 - 36), new Vector2(Face + 56, 56));
    }

    protected override void Draw(Painter p)
    {
        float x = Size.X / 2, y = Face / 2;
        if (Light > 0)
            p.Glow(x, y, Face, Theme.Yolk, .6f * Light);
        if (isTurned)
            return;

        var wide = Face * face.Scale.X;
        p.Box(x - wide / 2, 0, wide, Face, Face * .24f, Theme.Ink);
        p.Canvas.Save();
        p.Canvas.Translate(x, y);
        p.Canvas.Scale(face.Scale.X, 1);
        p.Icon("help", 0, 0, Face * .5f, Theme.Yolk);
        p.Canvas.Restore();
    }
}
