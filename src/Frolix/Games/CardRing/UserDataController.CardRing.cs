namespace Frolix.Services;

/// <summary>The rules that players made for the ring of cards.</summary>
partial class UserDataController
{
    /// <summary>The drinking game's own rules, as JSON; a word that is none stands for "never edited".</summary>
    public string fireRules
    {
        get => GetString("fire_rules", "fire_rules");
        set => SetIfChanged("fire_rules", value, fireRules);
    }
}
