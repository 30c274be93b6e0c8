namespace Frolix.Services;

/// <summary>How charades was last set, and the players' own lists.</summary>
partial class UserDataController
{
    /// <summary>Seconds in which one word can just be guessed.</summary>
    const float MinRoundTime = 5;

    public event Action? UpdatedReplay, UpdatedCustom;

    /// <summary>A video of each charades round is recorded.</summary>
    public bool replay
    {
        get => !IsSet("replay");
        set
        {
            SetInverted("replay", value);
            UpdatedReplay?.Invoke();
        }
    }

    /// <summary>Seconds of a charades round.</summary>
    public float playtime
    {
        get => Math.Max(MinRoundTime, GetFloat("playtime", 60));
        set => SetIfChanged("playtime", value, playtime);
    }

    /// <summary>The length that the user set; counts while <see cref="customPlaytime"/>.</summary>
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

    /// <summary>The user's own charades lists; empty when there are none.</summary>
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
