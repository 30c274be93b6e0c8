using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>
/// What one player added to a chain, on a page of the album: a sheet of paper, and beside it whose it is.
/// It is made whole; playing it hides it first.
/// </summary>
abstract class DrawPhoneResultItem : Widget
{
    /// <summary>How wide all of them are, and their paper.</summary>
    public const float Wide = PaperWidth + Theme.Gap4 + AuthorWidth;

    protected const float PaperWidth = 1180;

    protected const double Delay = .35, AfterDelay = 1;

    const float AuthorWidth = 196, LeastFace = 116, LargestFace = 168, NameHeight = 42, VerbHeight = 34;

    /// <summary>What the author needs.</summary>
    protected const float Least = LeastFace + NameHeight + VerbHeight;

    readonly Avatar face = new();
    readonly Label name, verb;

    protected DrawPhoneResultItem(Wolf.Player player, string verb)
    {
        Width = Wide;
        var picture = new PlayerPicture();
        face.Add(picture);
        picture.Show(player);
        Add(face);
        Add(name = new Label { Text = player.name, FontSize = Theme.Body, Heavy = true, MayBeCut = true });
        Add(this.verb = new Label(verb) { FontSize = Theme.Small, Colour = Theme.WhiteText2 });
    }

    /// <summary>Seconds that playing it takes.</summary>
    public abstract double duration { get; }

    /// <summary>The author is at the right of the paper, not at the left.</summary>
    protected abstract bool IsTurned { get; }

    public virtual void Play()
    {
        Begin();
        Tween.Pop(this, .8f).Play();
        Tween.Fade(this, 0, 1, Motion.Quick).Play();
    }

    /// <summary>Shows all of it at once.</summary>
    public virtual void Finish() => Begin();

    void Begin()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        Alpha = 1;
    }

    /// <summary>Keeps its place until it is played.</summary>
    public void Hide() => Alpha = 0;

    protected override bool IsDrawn => false;

    protected void PlacePaper(Widget paper)
    {
        var x = (IsTurned ? -1 : 1) * (Wide - PaperWidth) / 2;
        PlaceChild(paper, new Vector2(x, 0), new Vector2(PaperWidth, Size.Y));
    }

    protected override void ArrangeChildren()
    {
        var x = (IsTurned ? 1 : -1) * (Wide - AuthorWidth) / 2;
        var side = Math.Min(LargestFace, Size.Y - NameHeight - VerbHeight);
        var top = (side + NameHeight + VerbHeight) / 2;
        face.Radius = side * .26f;
        PlaceChild(face, new Vector2(x, top - side / 2), new Vector2(side));
        PlaceChild(name, new Vector2(x, top - side - NameHeight / 2), new Vector2(AuthorWidth + Theme.Gap4, NameHeight));
        PlaceChild(verb, new Vector2(x, VerbHeight / 2 - top), new Vector2(AuthorWidth, VerbHeight));
    }
}
