using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>
/// The contribution of one player to a chain, on a page of the album: a sheet of paper with its author beside it.
/// The item is complete at first. Playing it starts again from an empty sheet.
/// </summary>
abstract class DrawPhoneResultItem : Widget
{
    public const float ItemWidth = PaperWidth + Theme.Gap4 + AuthorWidth;

    protected const float PaperWidth = 1180;

    protected const double StartDelay = .35, NextItemDelay = 1;

    const float AuthorWidth = 196, MinFaceSize = 116, MaxFaceSize = 168, NameHeight = 42, VerbHeight = 34;

    /// <summary>The height that the author's picture and texts need.</summary>
    protected const float MinAuthorHeight = MinFaceSize + NameHeight + VerbHeight;

    readonly Avatar face = new();
    readonly Label name, verb;

    protected DrawPhoneResultItem(Wolf.Player player, string verb)
    {
        Width = ItemWidth;
        var picture = new PlayerPicture();
        face.Add(picture);
        picture.Show(player);
        Add(face);
        Add(name = new Label { Text = player.name, FontSize = Theme.Body, Heavy = true, AllowsTruncation = true });
        Add(this.verb = new Label(verb) { FontSize = Theme.Small, Colour = Theme.WhiteText2 });
    }

    /// <summary>How many seconds the item plays.</summary>
    public abstract double duration { get; }

    protected abstract bool IsAuthorOnRight { get; }

    public virtual void Play()
    {
        Appear();
        Tween.Pop(this, .8f).Play();
        Tween.Fade(this, 0, 1, Motion.Quick).Play();
    }

    /// <summary>Shows the whole item at once.</summary>
    public virtual void Finish() => Appear();

    void Appear()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        Alpha = 1;
    }

    /// <summary>Hides the item until it is played. It keeps its place.</summary>
    public void Hide() => Alpha = 0;

    protected override bool IsDrawn => false;

    protected void PlacePaper(Widget paper)
    {
        var x = (IsAuthorOnRight ? -1 : 1) * (ItemWidth - PaperWidth) / 2;
        PlaceChild(paper, new Vector2(x, 0), new Vector2(PaperWidth, Size.Y));
    }

    protected override void ArrangeChildren()
    {
        var x = (IsAuthorOnRight ? 1 : -1) * (ItemWidth - AuthorWidth) / 2;
        var faceSize = Math.Min(MaxFaceSize, Size.Y - NameHeight - VerbHeight);
        var top = (faceSize + NameHeight + VerbHeight) / 2;
        face.Radius = faceSize * .26f;
        PlaceChild(face, new Vector2(x, top - faceSize / 2), new Vector2(faceSize));
        PlaceChild(name, new Vector2(x, top - faceSize - NameHeight / 2), new Vector2(AuthorWidth + Theme.Gap4, NameHeight));
        PlaceChild(verb, new Vector2(x, VerbHeight / 2 - top), new Vector2(AuthorWidth, VerbHeight));
    }
}
