using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>
/// A player who has just died. The face appears in a light, and then the light goes out.
/// If the players don't know yet who has died, the portrait first shows a question mark.
/// </summary>
sealed class Portrait : Widget
{
    public const float FaceSize = 210, NameHeight = 62;

    const float SkullSize = 84;
    const float FlipTime = .4f, AliveTime = .8f;

    readonly SeatFace face;
    readonly Badge skull;
    readonly Label? nameLabel;
    readonly bool isSecret;
    bool isTurned, isDead;

    /// <param name="isSecret">Whether the players don't know yet who has died.</param>
    /// <param name="hasName">Whether the player's name is shown below the face.</param>
    public Portrait(PlayerFace player, bool isSecret, bool hasName)
    {
        this.isSecret = isSecret;
        Bleed = new Edges(60);
        Add(face = new SeatFace(player, FaceSize));
        Add(skull = new Badge(SkullSize) { Icon = "dead", Fill = Theme.Ink });
        if (hasName)
            Add(nameLabel = new SurfaceLabel
            {
                Text = player.Name,
                FontSize = Theme.Lead, Heavy = true, AllowsTruncation = true,
            });
        isTurned = !isSecret;
    }

    /// <summary>The length of the animation in seconds.</summary>
    public float TotalTime => (isSecret ? FlipTime : 0) + AliveTime + Motion.Scene;

    /// <summary>Called when the face is revealed, and when the light goes out.</summary>
    public Action? Turned, Fell;

    /// <param name="elapsed">Seconds since this portrait's animation began. Negative before that.</param>
    public void Pose(float elapsed)
    {
        Redraw();
        if (isSecret)
        {
            var flipProgress = Math.Clamp(elapsed / FlipTime, 0, 1);
            face.Scale = Motion.FlipScale(flipProgress);
            if (flipProgress >= .5f && !isTurned)
            {
                isTurned = true;
                Turned?.Invoke();
            }
            if (nameLabel != null)
                nameLabel.Alpha = Math.Clamp(flipProgress * 4 - 3, 0, 1);
            elapsed -= FlipTime;
        }
        else
        {
            var showProgress = Math.Clamp(elapsed / Motion.Scene, 0, 1);
            face.Alpha = Math.Min(1, showProgress * 3);
            face.Zoom = Ease.Pop(showProgress);
        }

        LightStrength = isTurned
            ? Math.Clamp((elapsed + FlipTime) / Motion.Scene, 0, 1) * (1 - Math.Clamp((elapsed - AliveTime) / Motion.Quick, 0, 1))
            : 0;

        var deathProgress = Math.Clamp((elapsed - AliveTime) / Motion.Scene, 0, 1);
        if (deathProgress > 0 && !isDead)
        {
            face.Avatar.IsGrey = true;
            isDead = true;
            Fell?.Invoke();
        }

        // The portrait shakes when the skull hits it.
        face.Rotation = deathProgress is > 0 and < 1 ? 7 * (1 - deathProgress) * MathF.Sin(deathProgress * 14) : 0;
        skull.Alpha = Math.Min(1, deathProgress * 4);
        skull.Zoom = 2.4f - 1.4f * Ease.Out(deathProgress);
        face.Visible = isTurned;
    }

    float LightStrength { get; set; }

    protected override Vector2 MeasureContent() => new(FaceSize, FaceSize + (nameLabel == null ? 0 : NameHeight));

    protected override void ArrangeChildren()
    {
        var middle = nameLabel == null ? 0 : NameHeight / 2;
        PlaceChild(face, new Vector2(0, middle), new Vector2(FaceSize));
        PlaceChild(skull, new Vector2(FaceSize / 2 - 16, middle + 16 - FaceSize / 2), new Vector2(SkullSize));
        if (nameLabel != null)
            PlaceChild(nameLabel, new Vector2(0, middle - FaceSize / 2 - 36), new Vector2(FaceSize + 56, 56));
    }

    protected override void Draw(Painter p)
    {
        float x = Size.X / 2, y = FaceSize / 2;
        if (LightStrength > 0)
            p.Glow(x, y, FaceSize, Theme.Yolk, .6f * LightStrength);
        if (isTurned)
            return;

        var width = FaceSize * face.Scale.X;
        p.Box(x - width / 2, 0, width, FaceSize, FaceSize * .24f, Theme.Ink);
        p.Canvas.Save();
        p.Canvas.Translate(x, y);
        p.Canvas.Scale(face.Scale.X, 1);
        p.Icon("help", 0, 0, FaceSize * .5f, Theme.Yolk);
        p.Canvas.Restore();
    }
}
