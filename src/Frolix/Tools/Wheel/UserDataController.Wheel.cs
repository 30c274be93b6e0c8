namespace Frolix.Services;

/// <summary>The wheels that players have made.</summary>
partial class UserDataController
{
    /// <summary>The pages of the decision wheel, as JSON.</summary>
    public string wheel
    {
        get => GetString("wheel", "");
        set => SetIfChanged("wheel", value, wheel);
    }
}
