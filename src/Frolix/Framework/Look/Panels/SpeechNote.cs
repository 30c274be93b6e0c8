using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A member of the crew says a line that goes away by itself: "Copied", "The host is back".</summary>
public sealed class SpeechNote : Widget, ICaptioned
{
    const float Face = 72, Padding = 16, Around = Face + 5.5f * Padding, LeastText = 500;
    readonly Avatar face;
    readonly double stays;
    float shown, covered;
    double age;

    /// <summary>The header that it stands in, as that was then.</summary>
    (TopBar, (float, float, float), float) place;

    SpeechNote(AvatarLook speaker, double stays)
    {
        this.stays = stays;
        Name = nameof(SpeechNote);
        Anchor = Anchor.Top;
        Y = -Theme.ContentTop + 16;
        Bleed = new Edges(10, 30, 10, Theme.PanelLedgeHeight);
        FadesAsOne = true;
        Touchable = true;
        Tapped = () => age = double.PositiveInfinity;

        Add(face = new Avatar(Face) { Look = speaker, Anchor = Anchor.Left, X = Padding });
        var room = Platform.Current.Scene.Width - Face - 8 * Padding;
        Add(Label = new Label
        {
            FontSize = Theme.Lead, Heavy = true, Align = TextAlign.Left,
            Lines = room < 1000 ? 3 : 2, MostWidth = Math.Min(1000, room),
        });
        Add(new WhenShown(StartAnimating));
    }

    public Label Label { get; }

    /// <summary>The player whom the line is about, in place of the crew.</summary>
    public PlayerFace Player
    {
        set
        {
            face.Look = value.Look;
            face.Photo = value.Photo;
        }
    }

    /// <summary>Sends the note away early, when what it says no longer matters.</summary>
    public Func<bool>? IsOver { get; set; }

    public static bool IsShown => Platform.Current.Scene.Root.Children.Any(o => o is SpeechNote);

    /// <summary>Over a title, and no wider than the buttons beside it allow: below it lies somebody's face, or a drawing.</summary>
    void TakePlaceOf(TopBar top, Scene scene)
    {
        var (left, end, most) = top.TitleRoom;
        // In a narrow window a header is smaller than the scene.
        Zoom = top.ToWorld(Vector2.UnitX).X - top.ToWorld(Vector2.Zero).X;
        covered = (end - left) / Zoom + 2 * Padding;
        Label.MostWidth = Math.Max(LeastText, (most - left) / Zoom - Around);
        Label.Lines = Label.MostWidth < 700 ? 3 : 2;

        // It shrinks towards its middle.
        var lost = MeasureContent() * (1 - Zoom) / 2;
        Anchor = Anchor.TopLeft;
        X = left - Padding * Zoom + scene.Width / 2 - lost.X;
        Y = lost.Y - 8 * Zoom;
    }

    /// <summary>Shows a line of the text table over everything, in place of the last one.</summary>
    /// <returns>The note, for who can say more of it.</returns>
    public static SpeechNote Say(string key, params object?[] arguments) => Show(new Label(key) { Arguments = arguments }.Text);

    /// <summary>Shows a line that is not in the text table.</summary>
    public static SpeechNote Show(string text)
    {
        var scene = Platform.Current.Scene;
        foreach (var last in scene.Root.Children.OfType<SpeechNote>().ToArray())
            last.Destroy();

        // A Chinese sign says as much as four letters.
        var note = new SpeechNote(Peeker.Choose(scene), 1.6 + .05 * text.Sum(c => c < 0x2E80 ? 1 : 4));
        note.Label.Text = text;
        note.Alpha = 0;
        scene.Root.Add(note);
        return note;
    }

    protected override Vector2 MeasureContent()
    {
        var text = Label.Measure();
        return new Vector2(Math.Max(covered, Face + text.X + 4.5f * Padding), Math.Max(Face, text.Y) + 2 * Padding);
    }

    protected override void ArrangeChildren()
    {
        base.ArrangeChildren();
        var text = Label.Measure();
        PlaceChild(Label, new Vector2(Face + 2 * Padding + (text.X - Size.X) / 2, 0), text);
    }

    protected override bool Animate(float seconds)
    {
        var waits = HoldsNotes.IsAnyShown;
        // The screen below may become another one, with more buttons.
        if (!waits && Scene!.Root.ActiveTree().OfType<TopBar>().LastOrDefault() is { } top)
        {
            var now = (top, top.TitleRoom, Scene.Width);
            if (place != now)
            {
                place = now;
                TakePlaceOf(top, Scene);
            }
        }

        age += waits ? 0 : seconds;
        var isOver = age > stays || IsOver?.Invoke() == true;
        var leaves = waits || isOver;
        shown = leaves ? Math.Max(0, shown - seconds / Motion.SceneOut) : Math.Min(1, shown + seconds / Motion.Scene);
        Alpha = Math.Min(1, shown * 3);
        var up = leaves ? shown : Ease.Pop(shown);
        Shift = new Vector2(0, 60 * (1 - up));

        if (!isOver || shown > 0)
            return true;
        Destroy();
        return false;
    }

    protected override void Draw(Painter p)
    {
        p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.PanelLedgeHeight, Theme.PanelLedge);
        p.Box(0, 0, Size.X, Size.Y, Theme.PanelRadius, Theme.Ink);
    }
}
