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

    bool named;

    /// <summary>What is known of the player; it is shown when it changes.</summary>
    (string Uid, string Name, int Type, string? Icon, string? Photo) shown;

    public WolfPlayingItem(int pid) : base(pid)
    {
        Name = $"Seat {pid}";
        Touchable = false;
        Avatar.Add(picture);
        this.Tweens["killed"] =
        [
            Tween.Turn(this, 0, -7, .09f),
            Tween.Turn(this, -7, 0, Motion.Move, .09f, Ease.Pop),
            Tween.Shift(this, new(0, 26), default, Motion.Scene),
        ];
    }

    /// <summary>Who sits here; empty while nobody does.</summary>
    public string uid { get; private set; } = "";

    public int pid => Number;

    public void SetProfile(Wolf.Player player)
    {
        var look = (player.uid, player.name, player.profile_type, player.profile_icon, player.photo);
        if (look == shown)
            return;
        shown = look;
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
        shown = default;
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
    /// <param name="named">With its name below the player's.</param>
    public void SetJob(Wolf.JobID job, bool named = false) => SetJobs(job, job_ads, named);

    /// <summary>The same for those who are dead and want to know, always with its name.</summary>
    public void SetJobAds(Wolf.JobID job) => SetJobs(job_normal, job, named);

    void SetJobs(Wolf.JobID normal, Wolf.JobID ads, bool named)
    {
        if ((normal, ads, named) == (job_normal, job_ads, this.named))
            return;
        job_normal = normal;
        job_ads = ads;
        this.named = named;

        (var job, named) = ads != Wolf.JobID.none ? (ads, true) : (normal, named);
        if (job == Wolf.JobID.none)
            HideRole();
        else
            ShowRole(named ? $"wolf_job_{job}" : "", new Sprite("marker/" + RolePictures.Face(job)));
    }

    /// <param name="action">Null for a seat that does nothing.</param>
    /// <param name="offer">What it does, by its key.</param>
    /// <param name="caption">The same in place of the name.</param>
    public void SetCallback(Action? action, string offer = "", string caption = "")
    {
        Tapped = action;
        Touchable = action != null;
        OfferKey = offer;
        CaptionKey = caption;
        // Nobody hears who is awake.
        Silent = Theme.HueOf(this).IsNight;
    }
}
