using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>What one player added to a chain, on a page of the album. It is made whole; playing it hides it first.</summary>
abstract class DrawPhoneResultItem : Widget
{
    /// <summary>How wide all of them are.</summary>
    public const float Wide = 1000;

    protected const double Delay = .35, AfterDelay = 1;

    readonly string verb;
    readonly Wolf.Player player;

    protected DrawPhoneResultItem(Wolf.Player player, string verb)
    {
        (this.player, this.verb, Width) = (player, verb, Wide);
        Bleed = new Edges(0, 0, 0, Theme.PanelLedgeHeight);
    }

    /// <summary>Seconds that playing it takes.</summary>
    public abstract double duration { get; }

    public virtual void Play()
    {
        Finish();
        Tween.Pop(this, .8f).Play();
        Tween.Fade(this, 0, 1, Motion.Quick).Play();
    }

    /// <summary>Shows all of it at once.</summary>
    public virtual void Finish()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        Alpha = 1;
    }

    /// <summary>Keeps its place until it is played.</summary>
    public void Hide() => Alpha = 0;

    protected Avatar Face(float size)
    {
        var picture = new PlayerPicture();
        var face = new Avatar(size) { Components = [picture], Radius = size * .26f };
        picture.Show(player);
        return face;
    }

    /// <summary>Who did what.</summary>
    protected Widget Caption() => new Row
    {
        Anchor = Anchor.TopLeft, Gap = Theme.Gap2,
        Children =
        [
            new Label { Text = player.name, FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, MostWidth = 500, MayBeCut = true },
            new Label(verb) { FontSize = Theme.Body, Colour = Theme.Ink2 },
        ],
    };
}
