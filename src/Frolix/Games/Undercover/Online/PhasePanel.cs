using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Undercover;

/// <summary>
/// What the game is at: who speaks first, who is ahead while votes are counted, who is out and what they were, who is tied.
/// </summary>
sealed class PhasePanel : FacePanel, ILocalised
{
    /// <summary>Seconds for which everybody wonders what somebody was.</summary>
    const float Suspense = 1.1f;

    readonly Label above = new()
    {
        FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Lines = 2,
        Anchor = Anchor.FillMiddle,
    };
    readonly Label below = new()
    {
        FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink2, Lines = 2,
        Height = 128, Anchor = Anchor.FillMiddle,
    };
    readonly Column one;
    readonly PlayerBoard several = new() { Anchor = Anchor.FillMiddle, Gap = Theme.Gap3, Tile = new(250, 300), Widest = 250f / 300 };
    readonly CrewWaiting waiting = new(3, 130) { Margin = new Edges(0, 60) };
    Stamp? stamp;
    string key = "";

    public PhasePanel() : base(420)
    {
        one = new Column { Gap = Theme.Gap1, Anchor = Anchor.FillMiddle, Children = [Picture, PlayerName] };
        Add(new Column { Anchor = Anchor.Fill, Gap = Theme.Gap3, Children = [above, one, several, waiting, below] });
    }

    /// <summary>What stands above the picture, and behind a "#" what stands below it.</summary>
    public void RefreshText()
    {
        var lines = key.Length == 0 ? [] : user.loc(key).Split('#');
        above.Text = lines.ElementAtOrDefault(0) ?? "";
        below.Text = lines.ElementAtOrDefault(1) ?? "";
        above.Active = above.Text.Length > 0;
        // Keeps its place below a picture, so that nothing moves when somebody's role is told.
        below.Active = one.Active;
    }

    void Clear(Widget? shown, string key)
    {
        Platform.Current.Scene.Sequences.Kill(this);
        stamp?.Destroy();
        stamp = null;
        Picture.Grey = false;
        below.Alpha = PlayerName.Alpha = 1;

        foreach (var widget in (Widget[])[one, several, waiting])
            widget.Active = widget == shown;
        this.key = key;
        RefreshText();
    }

    /// <summary>Nothing to see yet.</summary>
    public void Wait(string key) => Clear(waiting, key);

    /// <param name="among">Everybody who could have been drawn; empty when they have seen the draw.</param>
    public void ShowSpeaker(PlayerFace speaker, IReadOnlyList<PlayerFace> among)
    {
        Clear(one, "CoverOnline_Playing_vote_speak");
        if (among.Count == 0)
            Show(speaker);
        else
            Draw(speaker, among, 0, static () => { });
    }

    /// <summary>Whoever is ahead in the count.</summary>
    public void ShowLeader(PlayerFace leader)
    {
        Clear(one, "CoverOnline_Playing_vote");
        Show(leader);
    }

    /// <summary>Who is out, and after a moment what they were.</summary>
    /// <param name="revealed">Runs when everybody knows, as the stamp comes down; the one on the player's seat is heard.</param>
    public void ShowVerdict(PlayerFace player, CoverGame.Role role, bool animate, Action revealed)
    {
        Clear(one, role switch
        {
            CoverGame.Role.Cover => "CoverOnline_Playing_elim_player_spy",
            CoverGame.Role.White => "CoverOnline_Playing_elim_player_blank",
            _ => "CoverOnline_Playing_elim_player_civ",
        });
        Show(player);

        if (!animate)
        {
            Mark(role);
            revealed();
            return;
        }

        below.Alpha = 0;
        Tween.Pop(Picture, .8f).Play();
        AudioSet.playSFX("ding");
        _ = new Sequence(this, unscaled: true).Wait(Suspense).Call(() =>
        {
            Mark(role);
            stamp!.Slam(thuds: false);
            Tween.Fade(below, 0, 1, Motion.Quick).Play();
            revealed();
        });
    }

    void Mark(CoverGame.Role role)
    {
        Picture.Grey = true;
        var (at, size) = Stamp.Within(Picture.Size);
        Picture.Add(stamp = new Stamp(role) { X = at.X, Y = at.Y, Width = size.X, Height = size.Y });
    }

    /// <summary>Those whom something is about together.</summary>
    public void ShowPlayers(string key, IEnumerable<PlayerFace> players)
    {
        Clear(several, key);
        several.Clear();
        foreach (var player in players)
            several.Add(new Portrait(player));
        several.Height = several.Children.Count > 2 ? 560 : 300;
    }
}
