using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A member of the crew says a line that goes away by itself: "Copied", "The host is back".</summary>
public sealed class SpeechNote : Widget, ICaptioned, ISurface
{
    const float Head = 92, Padding = 28;
    readonly AvatarLook speaker;
    readonly double stays;
    float shown;
    double age;

    SpeechNote(AvatarLook speaker, double stays)
    {
        this.speaker = speaker;
        this.stays = stays;
        Name = nameof(SpeechNote);
        Anchor = Anchor.Top;
        Y = -Theme.ContentTop + 16;
        Bleed = new Edges(10, 30, 10, Theme.PanelLedgeHeight);
        FadesAsOne = true;
        Add(Label = new Label { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left, Lines = 2, MostWidth = 1000 });
        Add(new WhenShown(StartAnimating));
    }

    public Label Label { get; }

    public bool IsPaper => true;

    /// <summary>Shows a line of the text table over everything, in place of the last one.</summary>
    public static void Say(string key, params object?[] arguments) => Show(new Label(key) { Arguments = arguments }.Text);

    /// <summary>Shows a line that is not in the text table.</summary>
    public static void Show(string text)
    {
        var scene = Platform.Current.Scene;
        foreach (var last in scene.Root.Children.OfType<SpeechNote>().ToArray())
            last.Destroy();
        var note = new SpeechNote(Peeker.Choose(scene), 1.6 + .05 * text.Length);
        note.Label.Text = text;
        note.Alpha = 0;
        scene.Root.Add(note);
    }

    protected override Vector2 MeasureContent() => Label.Measure() + new Vector2(Head + 12 + 2 * Padding, 2 * 20);

    protected override void ArrangeChildren()
    {
        var size = Label.Measure();
        PlaceChild(Label, new Vector2((Head + 12) / 2, 0), size);
    }

    protected override bool Animate(float seconds)
    {
        age += seconds;
        var leaves = age > stays;
        shown = leaves ? Math.Max(0, shown - seconds / Motion.SceneOut) : Math.Min(1, shown + seconds / Motion.Scene);
        Alpha = Math.Min(1, shown * 3);
        Shift = new Vector2(0, 60 * (1 - (leaves ? shown : Ease.Pop(shown))));
        if (!leaves || shown > 0)
            return true;
        Destroy();
        return false;
    }

    protected override void Draw(Painter p)
    {
        var radius = Math.Min(Size.Y / 2, Theme.PanelRadius + 8);
        p.Box(0, Theme.PanelLedgeHeight, Size.X, Size.Y, radius, Theme.PanelLedge);
        p.Box(0, 0, Size.X, Size.Y, radius, Theme.Paper);
        p.Art(speaker.HeadImage, new(Padding - 8, Size.Y / 2 - Head / 2 - 6, Padding - 8 + Head, Size.Y / 2 + Head / 2 - 6), AvatarLook.HeadPart);
    }
}
