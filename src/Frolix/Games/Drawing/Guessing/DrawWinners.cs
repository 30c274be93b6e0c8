using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Services;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>
/// The players with the most points, each in a frame.
/// If no player has any points, all players are in one picture. This widget takes the place of the sheet.
/// </summary>
sealed class DrawWinners : Widget
{
    const float SingleRowNameHeight = 84, Gap = 56, MaxPictureSize = 510, TitleHeight = 130;

    /// <summary>The size of the picture with all players.</summary>
    const float GroupWidth = 1240, GroupHeight = 580;

    readonly Confetti confetti = new();
    readonly UIAdvLabel title = new("Draw_Playing_end")
    {
        FontSize = Theme.H1, Heavy = true,
        effectList = UIAdvLabel.WinnerEffects(Theme.Game("draw")),
    };
    readonly List<(FramedPicture Picture, Label Name)> frames = [];
    bool hasCheered, isGroupPicture, celebrates;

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

        hasCheered = false;
        isGroupPicture = rules.ScoreOf(winners[0]) == 0;
        celebrates = !isGroupPicture && user.room.TimeElasped_s < RoomScreen.NewResultTime;
        title.Key = isGroupPicture ? "Draw_Playing_end_nobody" : "Draw_Playing_end";
        if (isGroupPicture)
            AddGroupPicture(winners);
        else
            AddSinglePictures(winners);
        Relayout();
        Platform.Current.Prerenderer.Prepare(this);
    }

    void AddSinglePictures(IReadOnlyList<string> winners)
    {
        foreach (var uid in winners)
        {
            var player = KnownPlayers.Find(uid);
            var face = new PlayerPicture();
            var picture = new FramedPicture { Children = [new Avatar { Radius = 0, Components = [face] }] };
            face.Show(player);

            var name = new Label
            {
                Text = string.Create(CultureInfo.InvariantCulture, $"{player.name}  {rules.ScoreOf(uid)}"),
                FontSize = Theme.H3, Heavy = true, AllowsTruncation = true,
            };
            AddPicture(picture, name);
        }
    }

    /// <summary>More than six animals stand in two rows, so that none is hidden.</summary>
    void AddGroupPicture(IReadOnlyList<string> players)
    {
        CrewMember[] crew = [.. players.Select(uid => CrewMember.Of(KnownPlayers.Find(uid).Face()))];
        var backRowCount = crew.Length > 6 ? (crew.Length - 1) / 2 : 0;
        Widget[] rows = backRowCount > 0
            ?
            [
                CreateRow(crew[..backRowCount], GroupHeight * .7f, 130),
                new Box { Anchor = Anchor.FillBottom, Height = 140, Colour = Theme.YolkDeep }, // a bench
                CreateRow(crew[backRowCount..], GroupHeight * .7f, 0),
            ]
            : [CreateRow(crew, GroupHeight, 0)];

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
        AddPicture(picture, new Label());

        static CrewRow CreateRow(CrewMember[] members, float figureSize, float y)
        {
            var row = new CrewRow(figureSize) { Anchor = Anchor.FillBottom, FigureDistance = figureSize * .52f, Y = y };
            row.Show(members);
            return row;
        }
    }

    void AddPicture(FramedPicture picture, Label name)
    {
        frames.Add((picture, name));
        picture.Alpha = name.Alpha = 0;
        Add(picture);
        Add(name);
    }

    /// <summary>Shows the pictures one after another. False if they are already shown.</summary>
    public bool Cheer()
    {
        if (hasCheered)
            return false;
        hasCheered = true;
        for (var i = 0; i < frames.Count; i++)
        {
            var (picture, name) = frames[i];
            var direction = i % 2 == 0 ? -1 : 1;
            picture.Rotation = 7 * direction;
            // If the pictures began much larger, they would have to be painted again during the animation.
            Tween.Scale(picture, new Vector2(1.24f), Vector2.One, Motion.Scene, .2f + .12f * i, Ease.Pop).Play();
            Tween.Fade(picture, 0, 1, Motion.Quick, .2f + .12f * i).Play();
            Tween.Fade(name, 0, 1, Motion.Scene, .5f + .12f * i).Play();
            Tween.Rotate(
                picture, 7 * direction, 1.5f * direction, 1.2f, .5f + .12f * i,
                static t => 1 - MathF.Cos(t * 3.5f * MathF.PI) * (1 - t)).Play();
        }

        if (!celebrates)
            return true;
        new Sequence(this, unscaled: true).Wait(.3).Call(() =>
        {
            confetti.Burst();
            AudioSet.playSFX("prize");
        });
        return true;
    }

    protected override void ArrangeChildren()
    {
        PlaceChildByAnchor(confetti, Size);
        PlaceChild(title, new Vector2(0, Size.Y / 2 - TitleHeight / 2), new Vector2(Size.X, TitleHeight));
        if (frames.Count == 0)
            return;
        if (isGroupPicture)
        {
            PlaceChild(frames[0].Picture, new Vector2(0, -TitleHeight / 2), new Vector2(GroupWidth, GroupHeight));
            return;
        }

        var rows = frames.Count switch { <= 4 => 1, <= 12 => 2, _ => 3 };
        var columns = (frames.Count + rows - 1) / rows;
        var height = (Size.Y - TitleHeight) / rows;
        var pictureGap = rows == 1 ? Gap : Gap / 2;
        var nameHeight = rows == 1 ? SingleRowNameHeight : 52;
        var pictureSize = Math.Min(MaxPictureSize, Math.Min(height - nameHeight - 24, Size.X / columns - pictureGap));
        for (var i = 0; i < frames.Count; i++)
        {
            var picturesInRow = Math.Min(columns, frames.Count - i / columns * columns);
            var x = (i % columns - (picturesInRow - 1) / 2f) * (pictureSize + pictureGap);
            var top = Size.Y / 2 - TitleHeight - i / columns * height - (height - nameHeight - 24 - pictureSize) / 2;
            frames[i].Name.FontSize = frames.Count <= 2 ? Theme.H2
                : rows == 1 ? Theme.H3
                : Theme.Small;
            PlaceChild(frames[i].Picture, new Vector2(x, top - pictureSize / 2 - 8), new Vector2(pictureSize));
            PlaceChild(
                frames[i].Name,
                new Vector2(x, top - pictureSize - nameHeight / 2 - 20),
                new Vector2(pictureSize + pictureGap, nameHeight));
        }
    }
}
