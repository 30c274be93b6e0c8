using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Songs;

/// <summary>
/// Shows the song's film.
/// If there is none, shows a turning record and a dancing singer. If the clip is missing, shows a note and a link.
/// </summary>
sealed class VideoBox : Widget
{
    /// <summary>Seconds that the record takes for a turn, and that a beat lasts.</summary>
    const float TurnTime = 1.8f, BeatTime = .5f;
    const int BarCount = 25;

    readonly Sprite singer = new("game/song") { Anchor = Anchor.BottomRight, Width = 520 };
    readonly Panel go_missing;

    /// <summary>Opens the song's web page.</summary>
    public readonly PaperButton btn_link = new("GuessSong_Playing_btn_link", "link")
    {
        Name = "btn_link",
        Anchor = Anchor.Bottom, Y = 48,
    };

    readonly Texture screen = new() { Anchor = Anchor.Fill, Radius = Theme.PanelRadius, Active = false };
    float animationElapsed, motionLevel;

    public VideoBox()
    {
        Add(singer);
        Add(screen);
        Add(go_missing = new Panel
        {
            Active = false,
            Children =
            [
                new Icon("timer", 150) { Anchor = Anchor.Centre, Y = 150 },
                new Label("GuessSong_Playing_no_video")
                {
                    FontSize = Theme.H3, Heavy = true, MaxLines = 2,
                    Anchor = Anchor.FillMiddle, Margin = new Edges(80, 0), Height = 150, Y = -10,
                },
                btn_link,
            ],
        });
    }

    static SongPlayer Player => SongPlayer.Instance;

    static bool IsPlaying => Player is { state: SongState.Playing, IsHidden: false, IsMissing: false };

    /// <summary>Whether the record is turning, with no film in front of it.</summary>
    bool IsRecordTurning => IsPlaying && !screen.Active;

    /// <summary>Updates the picture from the song player.</summary>
    public void Refresh()
    {
        var isMissing = Player.IsMissing && !Player.IsHidden;
        if (go_missing.Active != isMissing)
        {
            go_missing.Active = isMissing;
            singer.Active = !isMissing;
            Redraw();
        }

        if (IsRecordTurning)
            StartAnimating();
        if (Player.TakePicture() is { } picture)
            ShowPicture(picture);
        else if (Player.IsHidden && screen.Active)
            ShowPicture(null);
    }

    void ShowPicture(SKImage? picture)
    {
        var previousPicture = screen.Image;
        screen.Image = picture;
        screen.Active = picture != null;
        previousPicture?.Dispose();
    }

    protected override bool Animate(float seconds)
    {
        // The record slows down gradually, like one whose motor was switched off.
        motionLevel += ((IsRecordTurning ? 1 : 0) - motionLevel) * (1 - MathF.Exp(-5 * seconds));
        animationElapsed += seconds * motionLevel;
        singer.Shift = new Vector2(0, 16 * motionLevel * MathF.Abs(MathF.Sin(animationElapsed / BeatTime * MathF.PI)));
        singer.Rotation = 3 * motionLevel * MathF.Sin(animationElapsed / BeatTime * MathF.PI);
        Redraw();
        return IsRecordTurning || motionLevel > .01f;
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        var count = p.Canvas.Save();
        p.ClipRound(SKRect.Create(Size.X, Size.Y), Theme.PanelRadius);
        p.Box(0, 0, Size.X, Size.Y, 0, hue.Deep);
        if (!go_missing.Active && !screen.Active)
        {
            DrawBars(p, hue);
            DrawRecord(p, Size.X * .37f, Size.Y * .5f, Math.Min(Size.Y * .43f, Size.X * .26f));
        }
        p.Canvas.RestoreToCount(count);
    }

    void DrawBars(Painter p, Hue hue)
    {
        var step = Size.X / BarCount;
        for (var i = 0; i < BarCount; i++)
        {
            var swing = .5f + .5f * MathF.Sin(animationElapsed * (4.1f + i * 7 % 5) + i * 1.7f);
            var height = Size.Y * (.06f + motionLevel * Player.volume * (.16f + .5f * swing * swing));
            p.Box(i * step + 6, Size.Y - height, step - 12, height + 20, 12, Colours.Fade(hue.Bright, .5f));
        }
    }

    void DrawRecord(Painter p, float x, float y, float r)
    {
        p.Dot(x, y + 10, r, Theme.PanelLedgeColour);
        p.Dot(x, y, r, Theme.Ink);
        for (var groove = .5f; groove < .97f; groove += .09f)
            p.Ring(x, y, r * groove, Colours.Fade(Theme.White, .09f), 3);

        var count = p.Canvas.Save();
        p.Canvas.Translate(x, y);
        p.Canvas.RotateDegrees(animationElapsed / TurnTime * 360);
        foreach (var side in (float[])[20, 200])
        {
            p.Canvas.DrawArc(
                SKRect.Create(-r * .72f, -r * .72f, r * 1.44f, r * 1.44f), side, 38, false,
                p.StrokePaint(Colours.Fade(Theme.White, .16f), r * .4f));
        }
        p.Dot(0, 0, r * .38f, Theme.Yolk);
        p.Icon("music", 0, -r * .02f, r * .42f, Theme.Ink);
        p.Canvas.RestoreToCount(count);

        p.Dot(x, y, r * .035f, Theme.Paper);
    }
}
