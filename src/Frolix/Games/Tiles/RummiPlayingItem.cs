using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Tiles;

/// <summary>A player beside the table: who it is, how many tiles are left, and in their turn the clock.</summary>
sealed class RummiPlayingItem : Widget
{
    const float Inside = 12, Tile = 62;

    readonly Avatar tex = new();
    readonly PlayerPicture picture = new();
    readonly Label lbl_name = new()
    {
        FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left,
        MayBeCut = true,
    };
    readonly Label lbl_left = new() { FontSize = Theme.H3 - 2, Heavy = true, Colour = Theme.Ink };
    readonly Label lbl_away = new("Player_offline")
    {
        FontSize = Theme.Small, Colour = Theme.RedDeep, Align = TextAlign.Left,
        Active = false,
    };
    readonly TimerChip lbl_time = new(Theme.Body) { Active = false };
    string name = "";
    bool turn;

    public RummiPlayingItem(string uid)
    {
        this.uid = uid;
        Bleed = new Edges(7, 7, 7, 12);
        tex.Add(picture);
        foreach (var widget in (Widget[])[tex, lbl_name, lbl_left, lbl_away, lbl_time])
            Add(widget);
    }

    public string uid { get; }

    /// <summary>As the room last knew them.</summary>
    public Wolf.Player Player { get; private set; } = new();

    public void RefreshProfile(Wolf.Player player)
    {
        Player = player;
        picture.Show(player);
        name = player.name;
        ShowName();
        lbl_away.Active = tex.Grey = user.room.IsAbsent(uid);
    }

    /// <summary>Negative for no clock.</summary>
    public void SetTime(int seconds)
    {
        lbl_time.Active = seconds >= 0;
        if (seconds >= 0)
            lbl_time.Seconds = seconds;
    }

    public bool Turn
    {
        get => turn;
        set
        {
            if (turn == value)
                return;
            Show(ref turn, value);
            ShowName();
        }
    }

    /// <summary>Who plays at this machine reads that it is their turn.</summary>
    void ShowName()
    {
        if (turn && uid == user.room.self_uid)
            lbl_name.Key = "RM_Playing_own_turn";
        else
            lbl_name.Text = name;
    }

    public void SetLeft(int count) => lbl_left.Text = $"{count}";

    protected override void ArrangeChildren()
    {
        var side = Size.Y - 2 * Inside;
        var left = Inside + side + 20;
        var right = Size.X - Inside - Tile - 20;
        var below = lbl_time.Active ? lbl_time
            : lbl_away.Active ? (Widget)lbl_away
            : null;

        Put(tex, Inside + side / 2, 0, new Vector2(side));
        Put(lbl_name, (left + right) / 2, below == null ? 0 : .22f, new Vector2(right - left, 56));
        if (below != null)
        {
            var size = MeasureChild(below, right - left);
            Put(below, left + size.X / 2, -.22f, size);
        }
        Put(lbl_left, Size.X - Inside - 4 - Tile / 2, 0, new Vector2(Tile - 6, 60));

        void Put(Widget child, float x, float up, Vector2 size) =>
            PlaceChild(child, new Vector2(x - Size.X / 2, up * Size.Y), size);
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 8, Size.X, Size.Y, Theme.ButtonRadius, turn ? Theme.YolkDeep : Theme.PanelLedge);
        p.Box(0, 0, Size.X, Size.Y, Theme.ButtonRadius, Theme.Paper);
        if (turn)
            p.Frame(0, 0, Size.X, Size.Y, Theme.ButtonRadius, Theme.Yolk, 8);

        // The number of tiles stands on one.
        var height = Tile * 1.26f;
        var x = Size.X - Inside - 4 - Tile;
        var y = (Size.Y - height) / 2;
        p.Box(x, y + 5, Tile, height, 11, Theme.PaperLedge);
        p.Box(x, y, Tile, height, 11, Theme.Paper2);
    }
}

/// <summary>What a player says, beside them.</summary>
sealed class RummiSpeech : Widget
{
    const float Stays = 3.2f;
    const float Tail = 20;
    static readonly SkiaSharp.SKPath Point = SkiaSharp.SKPath.ParseSvgPathData("M0 -18L24 0L0 18Z")!;

    readonly Label text = new()
    {
        FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink,
        Lines = 2, MostWidth = 640, MayBeCut = true,
    };
    float age;
    bool isRight;

    /// <param name="speaker">Who speaks, or their picture: the words stand at its left, or at its right when the window ends there.</param>
    public RummiSpeech(Widget speaker, string message)
    {
        Speaker = speaker;
        text.Text = message;
        Add(text);
        var size = text.Measure();
        Width = Math.Min(640, size.X) + 64;
        Height = size.Y + 36;
        Bleed = new Edges(Tail, 0, Tail, 8);
        FadesAsOne = true;

        Add(new WhenShown(() =>
        {
            Follow();
            StartAnimating();
        }));
    }

    public Widget Speaker { get; }

    void Follow()
    {
        var middle = Parent!.FromWorld(Speaker.WorldPosition);
        var away = Speaker.Size.X / 2 + Tail + Width / 2;
        isRight = middle.X - away - Width / 2 < -((Widget)Parent).Size.X / 2;
        Position = middle + new Vector2(isRight ? away : -away, 0);
    }

    protected override bool Animate(float seconds)
    {
        Follow();
        age += seconds;
        Zoom = Ease.Pop(Math.Min(1, age / Motion.Scene));
        Alpha = Math.Min(1, (Stays - age) * 5);
        if (age >= Stays)
            Destroy();
        return age < Stays;
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 8, Size.X, Size.Y, Theme.PanelRadius, Theme.PanelLedge);
        var count = p.Canvas.Save();
        p.Canvas.Translate(isRight ? 4 : Size.X - 4, Size.Y / 2);
        p.Canvas.Scale(isRight ? -1 : 1, 1);
        p.Path(Point, Theme.Paper);
        p.Canvas.RestoreToCount(count);
        p.Box(0, 0, Size.X, Size.Y, Theme.PanelRadius, Theme.Paper);
    }
}
