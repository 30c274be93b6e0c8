using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Services;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>
/// Whoever has the most points hangs in a golden frame; without any points they all do, in one picture.
/// It takes the place of the sheet.
/// </summary>
sealed class DrawWinners : Widget
{
    const float Under = 84, Gap = 56, Largest = 510, TitleRoom = 130;

    /// <summary>The picture with everybody in it.</summary>
    const float GroupWidth = 1240, GroupHeight = 580;

    readonly Confetti confetti = new();
    readonly UIAdvLabel title = new("Draw_Playing_end")
    {
        FontSize = Theme.H1, Heavy = true,
        effectList = UIAdvLabel.Triumph(Theme.Game("draw")),
    };
    readonly List<(FramedPicture Picture, Label Name)> frames = [];
    bool cheered, areTogether;

    public DrawWinners()
    {
        Add(confetti);
        Add(title);
    }

    static DrawRules rules => new(user.room);

    protected override bool IsDrawn => false;

    public void Show(IReadOnlyList<string> winners)
    {
        foreach (var (picture, name) in frames)
        {
            picture.Destroy();
            name.Destroy();
        }
        frames.Clear();

        cheered = false;
        areTogether = rules.DrawScore(winners[0]) == 0;
        title.Key = areTogether ? "Draw_Playing_end_nobody" : "Draw_Playing_end";
        if (areTogether)
            HangTogether(winners);
        else
            HangEach(winners);
        Relayout();
        Platform.Current.Ahead.Need(this);
    }

    void HangEach(IReadOnlyList<string> winners)
    {
        foreach (var uid in winners)
        {
            var player = DrawCrew.Find(uid);
            var face = new PlayerPicture();
            var picture = new FramedPicture { Children = [new Avatar { Radius = 0, Components = [face] }] };
            face.Show(player);

            var name = new Label
            {
                Text = string.Create(CultureInfo.InvariantCulture, $"{player.name}  {rules.DrawScore(uid)}"),
                FontSize = Theme.H3, Heavy = true, MayBeCut = true,
            };
            Hang(picture, name);
        }
    }

    /// <summary>A crowd stands in two rows, so that nobody is hidden.</summary>
    void HangTogether(IReadOnlyList<string> players)
    {
        CrewMember[] crew = [.. players.Select(uid => CrewMember.Of(DrawCrew.Find(uid).Face()))];
        var behind = crew.Length > 6 ? (crew.Length - 1) / 2 : 0;
        Widget[] rows = behind > 0
            ? [Row(crew[..behind], GroupHeight * .7f, 130), Row(crew[behind..], GroupHeight * .7f, 0)]
            : [Row(crew, GroupHeight, 0)];

        var picture = new FramedPicture
        {
            Children =
            [
                new Panel
                {
                    Clips = true,
                    Children = [new Sprite("avatar/back-sunburst") { Width = GroupWidth, Height = GroupWidth }, .. rows],
                },
            ],
        };
        Hang(picture, new Label());

        static CrewRow Row(CrewMember[] members, float figure, float up)
        {
            var row = new CrewRow(figure) { Anchor = Anchor.FillBottom, Apart = figure * .52f, Y = up };
            row.Show(members);
            return row;
        }
    }

    void Hang(FramedPicture picture, Label name)
    {
        frames.Add((picture, name));
        picture.Alpha = name.Alpha = 0;
        Add(picture);
        Add(name);
    }

    /// <summary>Hangs the pictures, one after another; false when they hang already.</summary>
    public bool Cheer()
    {
        if (cheered)
            return false;
        cheered = true;
        for (var i = 0; i < frames.Count; i++)
        {
            var (picture, name) = frames[i];
            var lean = i % 2 == 0 ? -1 : 1;
            // Much larger, its pictures would be painted anew on the way.
            Tween.Scale(picture, new Vector2(1.24f), Vector2.One, Motion.Scene, .2f + .12f * i, Ease.Pop).Play();
            Tween.Fade(picture, 0, 1, Motion.Quick, .2f + .12f * i).Play();
            Tween.Fade(name, 0, 1, Motion.Scene, .5f + .12f * i).Play();
            Tween.Turn(
                picture, 7 * lean, 1.5f * lean, 1.2f, .5f + .12f * i,
                static t => 1 - MathF.Cos(t * 3.5f * MathF.PI) * (1 - t)).Play();
        }

        new Sequence(this, unscaled: true).Wait(.3).Call(() =>
        {
            confetti.Burst();
            AudioSet.playSFX("prize");
        });
        return true;
    }

    protected override void ArrangeChildren()
    {
        HangChild(confetti, Size);
        PlaceChild(title, new Vector2(0, Size.Y / 2 - TitleRoom / 2), new Vector2(Size.X, TitleRoom));
        if (frames.Count == 0)
            return;
        if (areTogether)
        {
            PlaceChild(frames[0].Picture, new Vector2(0, -TitleRoom / 2), new Vector2(GroupWidth, GroupHeight));
            return;
        }

        var lines = frames.Count switch { <= 4 => 1, <= 12 => 2, _ => 3 };
        var columns = (frames.Count + lines - 1) / lines;
        var height = (Size.Y - TitleRoom) / lines;
        var gap = lines == 1 ? Gap : Gap / 2;
        var under = lines == 1 ? Under : 52;
        var side = Math.Min(Largest, Math.Min(height - under - 24, Size.X / columns - gap));
        for (var i = 0; i < frames.Count; i++)
        {
            var inRow = Math.Min(columns, frames.Count - i / columns * columns);
            var x = (i % columns - (inRow - 1) / 2f) * (side + gap);
            var top = Size.Y / 2 - TitleRoom - i / columns * height - (height - under - 24 - side) / 2;
            frames[i].Name.FontSize = frames.Count <= 2 ? Theme.H2
                : lines == 1 ? Theme.H3
                : Theme.Small;
            PlaceChild(frames[i].Picture, new Vector2(x, top - side / 2 - 8), new Vector2(side));
            PlaceChild(frames[i].Name, new Vector2(x, top - side - under / 2 - 20), new Vector2(side + gap, under));
        }
    }
}
