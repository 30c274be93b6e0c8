using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>All animals, dressed and ready to be chosen with one tap. The animals of other players are grey.</summary>
sealed class CrewWall : PlayerGrid
{
    /// <summary>By the index of the head.</summary>
    readonly CrewTile[] tiles = [.. AvatarLook.Heads.Select(_ => new CrewTile())];

    public CrewWall()
    {
        MaxTileSize = new(300, 300);
        Gap = Theme.Gap3;
        foreach (var tile in tiles)
        {
            tile.Tapped = () => Chosen?.Invoke(tile.Look);
            Add(tile);
        }
        Add(new Button(ButtonKind.Ghost, icon: "random") { FontSize = Theme.H1, Tapped = () => RandomChosen?.Invoke() });
    }

    public Action<AvatarLook>? Chosen { get; set; }

    /// <summary>Called when the player wants a random animal.</summary>
    public Action? RandomChosen { get; set; }

    /// <summary>Gives all animals random clothes and backgrounds.</summary>
    public void Dress()
    {
        for (var head = 0; head < tiles.Length; head++)
        {
            tiles[head].Look = new AvatarLook(
                head,
                JUtils.Random.Next(0, AvatarLook.Bodies.Count),
                JUtils.Random.Next(0, AvatarLook.Backs.Count));
        }
    }

    /// <summary>Marks the animals that are already chosen.</summary>
    /// <param name="ownLook">The look of the player who chooses; null if the player uses a photo.</param>
    public void Mark(AvatarLook? ownLook, IEnumerable<AvatarLook> takenLooks)
    {
        foreach (var tile in tiles)
        {
            tile.IsOwn = tile.Look.Head == ownLook?.Head;
            tile.Enabled = true;
        }
        foreach (var look in takenLooks)
        {
            if (look.Head < 0 || look.Head == ownLook?.Head)
                continue;
            tiles[look.Head].Look = look;
            tiles[look.Head].Enabled = false;
        }
        if (ownLook is { } shown)
            tiles[shown.Head].Look = shown;
    }
}

/// <summary>An animal to choose.</summary>
sealed class CrewTile : Pressable
{
    readonly Avatar picture = new() { Anchor = Anchor.Fill, Width = float.NaN, Height = float.NaN, Radius = Theme.ButtonRadius };
    bool isOwn;

    public CrewTile() => Add(picture);

    public AvatarLook Look
    {
        get => picture.Look;
        set => picture.Look = value;
    }

    /// <summary>Whether this is the animal of the player who chooses. It has a yellow ring.</summary>
    public bool IsOwn
    {
        get => isOwn;
        set
        {
            SetAndRedraw(ref isOwn, value);
            OnAppearanceChanged();
        }
    }

    protected override void OnAppearanceChanged()
    {
        picture.Alpha = Enabled ? 1 : .25f;
        picture.IsGrey = !Enabled;
        // The chosen animal doesn't grow, because it would cover its ring.
        picture.Zoom = 1 + (isOwn ? 0 : .04f * HoverProgress) - .06f * PressProgress;
    }

    protected override void Draw(Painter p)
    {
        if (isOwn)
            p.Box(-7, -7, Size.X + 14, Size.Y + 14, Theme.ButtonRadius + 7, Theme.Yolk);
        DrawFocus(p, Theme.ButtonRadius);
    }
}
