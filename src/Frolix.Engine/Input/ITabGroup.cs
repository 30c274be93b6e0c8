namespace Frolix.Engine;

/// <summary>
/// A widget whose contents Tab visits one after another, before it continues with the widgets next to the group.
/// </summary>
public interface ITabGroup;
