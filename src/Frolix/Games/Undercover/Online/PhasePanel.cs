using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Undercover;

/// <summary>
/// Shows the current phase of the game: the first speaker, the leaders while votes are counted,
/// a player who is out with their role, or the tied players.
/// </summary>
sealed class PhasePanel : FacePanel, ILocalised
{
    /// <summary>Seconds of suspense before a role is revealed.</summary>
    const float RevealDelay = 1.1f;

    readonly Label lbl_above = new()
    {
        FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, MaxLines = 2,
        Anchor = Anchor.FillMiddle,
    };
    readonly Label lbl_below = new()
    {
        FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink2, MaxLines = 2,
        Height = 128, Anchor = Anchor.FillMiddle,
    };
    readonly Column singlePlayer;
    readonly PlayerGrid severalPlayers = new()
    {
        Anchor = Anchor.FillMiddle, Gap = Theme.Gap3,
        MaxTileSize = new(420, 500), MaxAspectRatio = 420f / 500,
    };
    readonly WaitingIndicator waiting = new(3, 130) { Margin = new Edges(0, 60) };
    Stamp? stamp;
    string key = "";

    public PhasePanel() : base(420)
    {
        singlePlayer = new Column { Gap = Theme.Gap1, Anchor = Anchor.FillMiddle, Children = [Picture, PlayerName] };
        Add(new Column
        {
            Anchor = Anchor.Fill, Gap = Theme.Gap3,
            Children = [lbl_above, singlePlayer, severalPlayers, waiting, lbl_below],
        });
    }

    /// <summary>Shows the text above the picture and, after a "#", the text below it.</summary>
    public void RefreshText()
    {
        var lines = key.Length == 0 ? [] : user.loc(key).Split('#');
        lbl_above.Text = lines.ElementAtOrDefault(0) ?? "";
        lbl_below.Text = lines.ElementAtOrDefault(1) ?? "";
        lbl_above.Active = lbl_above.Text.Length > 0;
        // Below a picture, an empty text keeps its place, so that nothing moves when a role is revealed.
        lbl_below.Active = singlePlayer.Active;
    }

    void ShowOnly(Widget? content, string key)
    {
        Platform.Current.Scene.Sequences.Kill(this);
        stamp?.Destroy();
        stamp = null;
        Picture.IsGrey = false;
        lbl_below.Alpha = PlayerName.Alpha = 1;

        foreach (var widget in (Widget[])[singlePlayer, severalPlayers, waiting])
            widget.Active = widget == content;
        this.key = key;
        RefreshText();
    }

    public void ShowWaiting(string key) => ShowOnly(waiting, key);

    /// <param name="candidates">
    /// All players who could have been chosen; empty if the player has already seen the choice.
    /// </param>
    public void ShowSpeaker(PlayerFace speaker, IReadOnlyList<PlayerFace> candidates)
    {
        ShowOnly(singlePlayer, "CoverOnline_Playing_vote_speak");
        if (candidates.Count == 0)
            Show(speaker);
        else
            AnimateChoice(speaker, candidates, 0, static () => { });
    }

    /// <summary>Shows who is out and, after a moment, the role.</summary>
    /// <param name="onRevealed">
    /// Called when the role is revealed.
    /// The stamp in this panel is silent, because the stamp on the player's tile makes the sound.
    /// </param>
    public void ShowVerdict(PlayerFace player, CoverGame.Role role, bool animate, Action onRevealed)
    {
        ShowOnly(singlePlayer, role switch
        {
            CoverGame.Role.Cover => "CoverOnline_Playing_elim_player_spy",
            CoverGame.Role.White => "CoverOnline_Playing_elim_player_blank",
            _ => "CoverOnline_Playing_elim_player_civ",
        });
        Show(player);

        if (!animate)
        {
            AddStamp(role);
            onRevealed();
            return;
        }

        lbl_below.Alpha = 0;
        Tween.Pop(Picture, .8f).Play();
        AudioSet.playSFX("ding");
        _ = new Sequence(this, unscaled: true).Wait(RevealDelay).Call(() =>
        {
            AddStamp(role);
            stamp!.Slam(playSound: false);
            Tween.Fade(lbl_below, 0, 1, Motion.Quick).Play();
            onRevealed();
        });
    }

    void AddStamp(CoverGame.Role role)
    {
        Picture.IsGrey = true;
        var (position, size) = Stamp.PlacementIn(Picture.Size);
        Picture.Add(stamp = new Stamp(role) { X = position.X, Y = position.Y, Width = size.X, Height = size.Y });
    }

    /// <summary>Shows who has the most votes so far. The question stays in place if their number changes.</summary>
    public void ShowLeaders(IEnumerable<PlayerFace> leaders)
    {
        ShowPlayers("CoverOnline_Playing_vote", leaders);
        severalPlayers.Height = 560;
    }

    /// <summary>Shows several players, for example after a tie.</summary>
    public void ShowPlayers(string key, IEnumerable<PlayerFace> players)
    {
        ShowOnly(severalPlayers, key);
        severalPlayers.Clear();
        foreach (var player in players)
            severalPlayers.Add(new Portrait(player));
        severalPlayers.Height = severalPlayers.Children.Count > 2 ? 560 : 300;
    }
}
