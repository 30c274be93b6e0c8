using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Services;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>Whoever has the most points hangs in a golden frame. It takes the place of the sheet.</summary>
sealed class DrawWinners : Widget
{
    const float Under = 84, Gap = 56, Largest = 430, TitleRoom = 130;

    readonly Confetti confetti = new();
    readonly Label title = new("Draw_Playing_end") { FontSize = Theme.H1, Heavy = true };
    readonly List<(FramedPicture Picture, Label Name)> frames = [];
    bool cheered;

    public DrawWinners()
    {
        Add(confetti);
        Add(title);
    }

    public void Show(IReadOnlyList<string> winners)
    {
        foreach (var (picture, name) in frames)
        {
            picture.Destroy();
            name.Destroy();
        }
        frames.Clear();
        cheered = false;
        foreach (var uid in winners)
        {
            var player = DrawCrew.Find(uid);
            var face = new PlayerPicture();
            var picture = new FramedPicture { Children = [new Avatar { Radius = 0, Components = [face] }] };
            face.Show(player);
            var name = new Label
            {
                Text = string.Create(CultureInfo.InvariantCulture, $"{player.name}  {user.room.DrawScore(uid)}"), FontSize = Theme.H3, Heavy = true, MayBeCut = true,
            };
            frames.Add((picture, name));
            picture.Alpha = 0;
            Add(picture);
            Add(name);
        }
        Relayout();
    }

    /// <summary>Hangs the pictures, one after another, unless they hang already.</summary>
    public void Cheer()
    {
        if (cheered)
            return;
        cheered = true;
        for (var i = 0; i < frames.Count; i++)
        {
            Tween.Scale(frames[i].Picture, new Vector2(1.7f), Vector2.One, Motion.Scene, .2f + .12f * i, Ease.Pop).Play();
            Tween.Fade(frames[i].Picture, 0, 1, Motion.Quick, .2f + .12f * i).Play();
            Tween.Turn(frames[i].Picture, i % 2 == 0 ? -7 : 7, i % 2 == 0 ? -1.5f : 1.5f, 1.2f, .5f + .12f * i, static t => 1 - MathF.Cos(t * 3.5f * MathF.PI) * (1 - t)).Play();
        }
        new Sequence(this, unscaled: true).Wait(.3).Call(() =>
        {
            confetti.Burst();
            AudioSet.playSFX("prize");
        });
    }

    protected override void ArrangeChildren()
    {
        HangChild(confetti, Size);
        PlaceChild(title, new Vector2(0, Size.Y / 2 - TitleRoom / 2), new Vector2(Size.X, TitleRoom));
        if (frames.Count == 0)
            return;
        var lines = frames.Count switch { <= 4 => 1, <= 12 => 2, _ => 3 };
        var columns = (frames.Count + lines - 1) / lines;
        var height = (Size.Y - TitleRoom) / lines;
        var gap = lines == 1 ? Gap : Gap / 2;
        var under = lines == 1 ? Under : 52;
        var side = Math.Min(Largest, Math.Min(height - under - 24, (Size.X - gap * (columns - 1)) / columns - gap));
        for (var i = 0; i < frames.Count; i++)
        {
            var inRow = Math.Min(columns, frames.Count - i / columns * columns);
            var x = (i % columns - (inRow - 1) / 2f) * (side + gap);
            var top = Size.Y / 2 - TitleRoom - i / columns * height;
            frames[i].Name.FontSize = lines == 1 ? Theme.H3 : Theme.Small;
            PlaceChild(frames[i].Picture, new Vector2(x, top - side / 2 - 8), new Vector2(side));
            PlaceChild(frames[i].Name, new Vector2(x, top - side - under / 2 - 20), new Vector2(side + gap, under));
        }
    }

    protected override void Draw(Painter p) { }
}
