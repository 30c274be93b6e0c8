namespace Frolix.Engine;

/// <summary>A widget in which Tab goes from the first thing to the last before it leads on to what stands beside it.</summary>
public interface ITabGroup;
