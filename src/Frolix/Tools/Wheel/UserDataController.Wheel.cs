namespace Frolix.Services;

/// <summary>The wheels that players made.</summary>
partial class UserDataController
{
    /// <summary>The decision wheel's own wheels, as JSON.</summary>
    public string wheel
    {
        get => GetString("wheel", "");
        set => SetIfChanged("wheel", value, wheel);
    }
}
