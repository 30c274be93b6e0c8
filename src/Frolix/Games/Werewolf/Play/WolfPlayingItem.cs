using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>A seat of the werewolf table: who sits there, and what the game or the player at this machine knows of them.</summary>
sealed class WolfPlayingItem : Seat
{
    readonly PlayerPicture picture = new();

    /// <summary>The role that the game shows, and the one that those who are dead may look up.</summary>
    Wolf.JobID job_normal = Wolf.JobID.none, job_ads = Wolf.JobID.none;

    bool hasRoleName;

    /// <summary>What is known of the player; it is shown when it changes.</summary>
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

    /// <summary>Who sits here; empty while nobody does.</summary>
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

    /// <summary>Takes away what belonged to the last phase. A tap does what it did.</summary>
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

    /// <param name="play">Makes a moment of it, when it is news.</param>
    public void SetKilled(bool killed, bool play)
    {
        if (killed == IsDead)
            return;
        IsDead = killed;
        if (killed && play && IsActive)
            this.Tweens.Play("killed");
    }

    /// <summary>Shows a role on the seat; none takes it away.</summary>
    /// <param name="hasRoleName">With its name below the player's.</param>
    public void SetJob(Wolf.JobID job, bool hasRoleName = false) => SetJobs(job, job_ads, hasRoleName);

    /// <summary>The same for those who are dead and want to know, always with its name.</summary>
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

    /// <param name="action">Null for a seat that does nothing.</param>
    /// <param name="offerKey">What it does, by its key.</param>
    /// <param name="captionKey">The same in place of the name.</param>
    public void SetCallback(Action? action, string offerKey = "", string captionKey = "")
    {
        Tapped = action;
        Touchable = action != null;
        OfferKey = offerKey;
        CaptionKey = captionKey;
        // Nobody hears who is awake.
        Silent = Theme.HueOf(this).IsNight;
    }
}
