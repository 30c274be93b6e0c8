namespace Frolix.Services;

/// <summary>The last settings of charades, and the players' own lists.</summary>
partial class UserDataController
{
    /// <summary>The shortest time in which a word can be guessed. Seconds.</summary>
    const float MinRoundTime = 5;

    public event Action? UpdatedReplay, UpdatedCustom;

    /// <summary>Whether rounds of charades are filmed.</summary>
    public bool replay
    {
        get => !IsSet("replay");
        set
        {
            SetInverted("replay", value);
            UpdatedReplay?.Invoke();
        }
    }

    /// <summary>The time of a round of charades. Seconds.</summary>
    public float playtime
    {
        get => Math.Max(MinRoundTime, GetFloat("playtime", 60));
        set => SetIfChanged("playtime", value, playtime);
    }

    /// <summary>The time that the user has set. It is used if <see cref="customPlaytime"/> is true.</summary>
    public float playtime_c
    {
        get => Math.Max(MinRoundTime, GetFloat("playtime_c", 120));
        set => SetIfChanged("playtime_c", value, playtime_c);
    }

    public bool customPlaytime
    {
        get => !IsSet("custom_playtime");
        set => SetInverted("custom_playtime", value);
    }

    /// <summary>The players' own lists as JSON; empty if there are none.</summary>
    public string custom_cats
    {
        get
        {
            MoveToFile("custom");
            return GetPersistant("custom", "");
        }
        set
        {
            if (value == custom_cats)
                return;
            SavePersistant("custom", value);
            UpdatedCustom?.Invoke();
        }
    }
}
