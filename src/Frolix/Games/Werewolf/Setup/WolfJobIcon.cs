using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>A role that can be chosen for the game. It is pale if it isn't chosen.</summary>
public sealed class WolfJobIcon : Pressable
{
    const float NameHeight = 40;

    readonly Sprite spr = new();
    readonly Badge go_selected = new(44) { Icon = "check", Fill = Theme.Jade, Active = false };
    readonly Label? lbl_desc;

    /// <param name="hasName">
    /// Whether the role's name is shown below the picture. Icons that exist several times have no name.
    /// </param>
    public WolfJobIcon(Wolf.JobID job, bool hasName)
    {
        jobID = job;
        Name = $"{job}";
        spr.Image = "marker/" + RolePictures.NameOf(job);
        Add(spr);
        if (hasName)
            Add(lbl_desc = new Label($"wolf_job_{job}") { FontSize = Theme.Small, Heavy = true, Colour = Theme.Ink });
        Add(go_selected);
        SetSelected(false);
    }

    public Wolf.JobID jobID { get; }

    public bool selected { get; private set; }

    public void SetSelected(bool b)
    {
        selected = go_selected.Active = b;
        spr.Alpha = b ? 1 : .4f;
        if (lbl_desc != null)
            lbl_desc.Colour = b ? Theme.Ink : Theme.Ink2;
        Redraw();
    }

    /// <summary>Sets the action for a tap. Null for players who can only watch.</summary>
    public void SetCallback(Action? action)
    {
        Tapped = action;
        Touchable = action != null;
    }

    protected override void OnAppearanceChanged() => spr.Zoom = 1 + .06f * HoverProgress - .08f * PressProgress;

    protected override void ArrangeChildren()
    {
        var labelHeight = lbl_desc == null ? 0 : NameHeight;
        var size = Math.Min(Size.X, Size.Y - labelHeight);
        var middle = new Vector2(0, (Size.Y - size) / 2);
        PlaceChild(spr, middle, new Vector2(size));
        PlaceChild(go_selected, middle + new Vector2(size * .34f, size * .34f), new Vector2(Math.Max(30, size * .3f)));
        if (lbl_desc != null)
            PlaceChild(lbl_desc, new Vector2(0, (NameHeight - Size.Y) / 2), new Vector2(Size.X + 12, NameHeight));
    }

    protected override void Draw(Painter p) => DrawFocus(p, Theme.FieldRadius);
}
