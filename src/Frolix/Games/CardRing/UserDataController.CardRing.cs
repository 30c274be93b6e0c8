namespace Frolix.Services;

/// <summary>The rules that players have written for the card ring.</summary>
partial class UserDataController
{
    /// <summary>The players' sets of rules as JSON. The default isn't JSON and means that nothing was edited.</summary>
    public string fireRules
    {
        get => GetString("fire_rules", "fire_rules");
        set => SetIfChanged("fire_rules", value, fireRules);
    }
}
