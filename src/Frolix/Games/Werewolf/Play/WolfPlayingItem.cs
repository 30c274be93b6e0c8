using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// A seat at the werewolf table.
/// It also shows the role that the game reveals or that the player on this device has guessed.
/// </summary>
sealed class WolfPlayingItem : Seat
{
    readonly PlayerPicture picture = new();

    /// <summary>The role that the game reveals, and the role that a dead player looks up.</summary>
    Wolf.JobID job_normal = Wolf.JobID.none, job_ads = Wolf.JobID.none;

    bool hasRoleName;

    /// <summary>The player's data that the seat shows now.</summary>
    (string Uid, string Name, int Type, string? Icon, string? Photo) shownProfile;

    public WolfPlayingItem(int pid) : base(pid)
    {
        Name = $"Seat {pid}";
        Touchable = false;
        Avatar.Add(picture);
        this.Tweens["killed"] =
        [
            Tween.Rotate(this, 0, -7, .09f),
            Tween.Rotate(this, -7, 0, Motion.Move, .09f, Ease.Pop),
            Tween.Shift(this, new(0, 26), default, Motion.Scene),
        ];
    }

    /// <summary>The player's user id. Empty if the seat is free.</summary>
    public string uid { get; private set; } = "";

    public int pid => Number;

    public void SetProfile(Wolf.Player player)
    {
        var profile = (player.uid, player.name, player.profile_type, player.profile_icon, player.photo);
        if (profile == shownProfile)
            return;
        shownProfile = profile;
        uid = player.uid;
        PlayerName = player.name;
        IsFree = false;
        IsMe = player.uid == user.room.self_uid;
        picture.Show(player);
    }

    public void SetEmpty()
    {
        uid = "";
        IsFree = true;
        IsMe = false;
        shownProfile = default;
        Reset();
        SetKilled(false, false);
    }

    /// <summary>Removes the marks of the last phase. The action for a tap stays.</summary>
    public void Reset()
    {
        Votes = 0;
        IsDone = false;
        IsChosen = false;
        IsSpeaking = false;
        Enabled = true;
        HideVote();
        SetJob(Wolf.JobID.none);
    }

    /// <param name="play">Whether to animate the death.</param>
    public void SetKilled(bool killed, bool play)
    {
        if (killed == IsDead)
            return;
        IsDead = killed;
        if (killed && play && IsActive)
            this.Tweens.Play("killed");
    }

    /// <summary>Shows a role at the seat. None hides it.</summary>
    /// <param name="hasRoleName">Whether the role's name is shown below the player's name.</param>
    public void SetJob(Wolf.JobID job, bool hasRoleName = false) => SetJobs(job, job_ads, hasRoleName);

    /// <summary>Shows a role to a dead player who looks up all roles. Its name is always shown.</summary>
    public void SetJobAds(Wolf.JobID job) => SetJobs(job_normal, job, hasRoleName);

    void SetJobs(Wolf.JobID normal, Wolf.JobID ads, bool hasRoleName)
    {
        if ((normal, ads, hasRoleName) == (job_normal, job_ads, this.hasRoleName))
            return;
        job_normal = normal;
        job_ads = ads;
        this.hasRoleName = hasRoleName;

        (var job, hasRoleName) = ads != Wolf.JobID.none ? (ads, true) : (normal, hasRoleName);
        if (job == Wolf.JobID.none)
            HideRole();
        else
            ShowRole(hasRoleName ? $"wolf_job_{job}" : "", new Sprite("marker/" + RolePictures.NameOf(job)));
    }

    /// <param name="action">Null if a tap does nothing.</param>
    /// <param name="offerKey">Key of the text for the action, shown while the pointer is on the seat.</param>
    /// <param name="captionKey">Key of the text for the action, always shown instead of the player's name.</param>
    public void SetCallback(Action? action, string offerKey = "", string captionKey = "")
    {
        Tapped = action;
        Touchable = action != null;
        OfferKey = offerKey;
        CaptionKey = captionKey;
        // A sound would reveal that a player is awake.
        Silent = Theme.HueOf(this).IsNight;
    }
}
