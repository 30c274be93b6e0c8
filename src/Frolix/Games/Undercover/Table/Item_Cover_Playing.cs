namespace Frolix.Games.Undercover;

/// <summary>The tile of a player in a game on one device.</summary>
public sealed class Item_Cover_Playing : CoverTile
{
    public Item_Cover_Playing() => Active = false;

    public void Init(int index, Action onClick)
    {
        var player = CoverGame.Instance.GetPlayer(index).Face;
        Picture.ShowFace(player);
        PlayerName = player.Name;
        Tapped = onClick;
    }

    public void Reveal(CoverGame.Role role)
    {
        IsOut = true;
        Touchable = false;
        SetRole(role, animate: true);
    }
}
