namespace Frolix.Games.Undercover;

/// <summary>A player who has seen the word on the machine that went round.</summary>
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
        SetRole(role, animate: true);
    }
}
