using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Voice;

/// <summary>Three friends walk from stall to stall and talk all the time.</summary>
sealed class VoiceRoomAnimation : Widget, ICrew
{
    const float StayTime = 3.4f, WalkTime = .9f, TalkTime = .85f;
    const float MaxHeadSize = 196, JumpHeight = 50;

    static readonly string[] Games = ["werewolf", "draw", "tiles"];
    static readonly AvatarLook[] Friends =
    [
        AvatarLook.Of("rabbit", "hoodie"), AvatarLook.Of("tiger", "hoodie"), AvatarLook.Of("penguin", "hoodie"),
    ];

    float time;

    public VoiceRoomAnimation()
    {
        Bleed = new Edges(0, JumpHeight / 2, 0, 0);
        Add(new WhenShown(StartAnimating));
    }

    IEnumerable<int> ICrew.Heads => Friends.Select(f => f.Head);

    protected override bool Animate(float seconds)
    {
        if (Platform.Current.Input.IsUnattended)
            return true;
        time += seconds;
        Redraw();
        return true;
    }

    protected override void Draw(Painter p)
    {
        // All games share one background. With separate frames, they would look like buttons.
        p.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, Theme.HueOf(this).Tint);
        var width = Math.Min(460, (Size.X - 4 * 40) / 3);
        var height = width * 2 / 3;
        var headSize = Math.Min(MaxHeadSize, width * .47f);
        // Games, heads and sound waves are centred together, with space for the jumps.
        var top = (Size.Y - height + headSize * 1.02f + 56 + JumpHeight / 2) / 2;
        for (var i = 0; i < Games.Length; i++)
        {
            var x = XOfGame(i, width);
            p.Art($"game/{Games[i]}", SKRect.Create(x + width * .06f, top + height * .06f, width * .88f, height * .88f));
        }

        var tour = time / (StayTime + WalkTime);
        var stop = (int)tour;
        var walked = Math.Clamp((tour - stop) * (StayTime + WalkTime) - StayTime, 0, WalkTime) / WalkTime;
        var speaker = (int)(time / TalkTime) % Friends.Length;
        for (var i = 0; i < Friends.Length; i++)
        {
            // The friends walk one after another, each with a jump.
            var walkProgress = Math.Clamp(walked * 1.6f - i * .2f, 0, 1);
            var from = XOfGame(stop % 3, width);
            var to = XOfGame((stop + 1) % 3, width);
            var x = from + (to - from) * (.5f - .5f * MathF.Cos(walkProgress * MathF.PI)) + width / 2 + (i - 1) * headSize * .84f;
            var y = top - headSize * .4f - JumpHeight * MathF.Sin(walkProgress * MathF.PI);

            var talks = i == speaker;
            var nod = talks ? 5 * MathF.Abs(MathF.Sin(time * 11)) : 0;
            if (talks)
                PaintWaves(p, x, y - nod - headSize * .62f, time / TalkTime % 1);
            Figure.PaintHead(
                p, Friends[i], SKRect.Create(x - headSize / 2, y - nod - headSize / 2, headSize, headSize),
                onPaper: true, gliding: true);
        }
    }

    float XOfGame(int game, float width) => (Size.X - 3 * width) / 4 * (game + 1) + game * width;

    /// <summary>Paints the sound waves above a head.</summary>
    static void PaintWaves(Painter p, float x, float y, float age)
    {
        for (var i = 0; i < 3; i++)
        {
            var radius = 26 + i * 22;
            var strength = Math.Clamp(age * 4 - i, 0, 1) * Math.Clamp((1 - age) * 4, 0, 1);
            p.Canvas.DrawArc(
                SKRect.Create(x - radius, y + 14 - radius, 2 * radius, 2 * radius), -125, 70, false,
                p.StrokePaint(Colours.Fade(Theme.Jade, strength), 9));
        }
    }
}
