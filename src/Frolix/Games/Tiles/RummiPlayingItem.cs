using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Tiles;

/// <summary>A player beside the board, with the number of tiles and, in their turn, the time that is left.</summary>
sealed class RummiPlayingItem : Widget
{
    const float Padding = 12, TileWidth = 62;

    readonly Avatar tex = new();
    readonly PlayerPicture picture = new();
    readonly Label lbl_name = new()
    {
        FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left,
        AllowsTruncation = true,
    };
    readonly Label lbl_left = new() { FontSize = Theme.H3 - 2, Heavy = true, Colour = Theme.Ink };
    readonly Label lbl_away = new()
    {
        FontSize = Theme.Small, Colour = Theme.RedDeep, Align = TextAlign.Left,
        Active = false,
    };
    readonly TimerChip lbl_time = new(Theme.Body) { Active = false };
    string name = "";
    bool hasTurn;

    public RummiPlayingItem(string uid)
    {
        this.uid = uid;
        Bleed = new Edges(7, 7, 7, 12);
        tex.Add(picture);
        foreach (var widget in (Widget[])[tex, lbl_name, lbl_left, lbl_away, lbl_time])
            Add(widget);
    }

    public string uid { get; }

    /// <summary>The player's last data from the room.</summary>
    public Wolf.Player Player { get; private set; } = new();

    public void RefreshProfile(Wolf.Player player)
    {
        Player = player;
        picture.Show(player);
        name = player.name;
        ShowName();
        tex.IsGrey = user.room.IsAbsent(uid);
        lbl_away.Key = user.room.Player(uid).left ? "Player_left" : "Player_offline";
    }

    /// <summary>Shows the seconds that are left. Negative for no clock: then an absent player has a note in its place.</summary>
    public void SetTime(int seconds)
    {
        lbl_time.Active = seconds >= 0;
        lbl_away.Active = tex.IsGrey && !lbl_time.Active;
        if (seconds >= 0)
            lbl_time.Seconds = seconds;
    }

    public bool HasTurn
    {
        get => hasTurn;
        set
        {
            if (hasTurn == value)
                return;
            SetAndRedraw(ref hasTurn, value);
            ShowName();
        }
    }

    /// <summary>Shows the player's name. In their own turn, the player on this device sees "your turn" instead.</summary>
    void ShowName()
    {
        if (hasTurn && uid == user.room.self_uid)
            lbl_name.Key = "RM_Playing_own_turn";
        else
            lbl_name.Text = name;
    }

    public void SetLeft(int count) => lbl_left.Text = $"{count}";

    protected override void ArrangeChildren()
    {
        var avatarSize = Size.Y - 2 * Padding;
        var left = Padding + avatarSize + 20;
        var right = Size.X - Padding - TileWidth - 20;
        var statusWidget = lbl_time.Active ? lbl_time
            : lbl_away.Active ? (Widget)lbl_away
            : null;

        Put(tex, Padding + avatarSize / 2, 0, new Vector2(avatarSize));
        Put(lbl_name, (left + right) / 2, statusWidget == null ? 0 : .22f, new Vector2(right - left, 56));
        if (statusWidget != null)
        {
            var size = MeasureChild(statusWidget, right - left);
            Put(statusWidget, left + size.X / 2, -.22f, size);
        }
        Put(lbl_left, Size.X - Padding - 4 - TileWidth / 2, 0, new Vector2(TileWidth - 6, 60));

        void Put(Widget child, float x, float heightFraction, Vector2 size) =>
            PlaceChild(child, new Vector2(x - Size.X / 2, heightFraction * Size.Y), size);
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 8, Size.X, Size.Y, Theme.ButtonRadius, hasTurn ? Theme.YolkDeep : Theme.PanelLedgeColour);
        p.Box(0, 0, Size.X, Size.Y, Theme.ButtonRadius, Theme.Paper);
        if (hasTurn)
            p.Frame(0, 0, Size.X, Size.Y, Theme.ButtonRadius, Theme.Yolk, 8);

        // Draws a small tile behind the number of tiles.
        var height = TileWidth * 1.26f;
        var x = Size.X - Padding - 4 - TileWidth;
        var y = (Size.Y - height) / 2;
        p.Box(x, y + 5, TileWidth, height, 11, Theme.PaperLedge);
        p.Box(x, y, TileWidth, height, 11, Theme.Paper2);
    }
}

/// <summary>A speech bubble beside a player.</summary>
sealed class SpeechBubble : Widget
{
    const float ShownTime = 3.2f;
    const float TailWidth = 20;
    static readonly SkiaSharp.SKPath TailShape = SkiaSharp.SKPath.ParseSvgPathData("M0 -18L24 0L0 18Z")!;

    readonly Label text = new()
    {
        FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink,
        MaxLines = 2, MaxWidth = 640, AllowsTruncation = true,
    };
    float age;
    bool isAtRight;

    /// <param name="speaker">
    /// The widget that shows the speaker. The bubble is at its left, or at its right if there is no space.
    /// </param>
    public SpeechBubble(Widget speaker, string message)
    {
        Speaker = speaker;
        text.Text = message;
        Add(text);
        var size = text.Measure();
        Width = Math.Min(640, size.X) + 64;
        Height = size.Y + 36;
        Bleed = new Edges(TailWidth, 0, TailWidth, 8);
        FadesAsOne = true;

        Add(new WhenShown(() =>
        {
            Follow();
            Zoom = 0;
            StartAnimating();
        }));
    }

    public Widget Speaker { get; }

    void Follow()
    {
        var middle = Parent!.FromWorld(Speaker.WorldPosition);
        var distance = Speaker.Size.X / 2 + TailWidth + Width / 2;
        isAtRight = middle.X - distance - Width / 2 < -((Widget)Parent).Size.X / 2;
        Position = middle + new Vector2(isAtRight ? distance : -distance, 0);
    }

    protected override bool Animate(float seconds)
    {
        Follow();
        age += seconds;
        Zoom = Ease.Pop(Math.Min(1, age / Motion.Scene));
        Alpha = Math.Min(1, (ShownTime - age) * 5);
        if (age >= ShownTime)
            Destroy();
        return age < ShownTime;
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 8, Size.X, Size.Y, Theme.PanelRadius, Theme.PanelLedgeColour);
        var count = p.Canvas.Save();
        p.Canvas.Translate(isAtRight ? 4 : Size.X - 4, Size.Y / 2);
        p.Canvas.Scale(isAtRight ? -1 : 1, 1);
        p.Path(TailShape, Theme.Paper);
        p.Canvas.RestoreToCount(count);
        p.Box(0, 0, Size.X, Size.Y, Theme.PanelRadius, Theme.Paper);
    }
}
