using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Mastermind;

/// <summary>
/// The progress of another player: how many guesses, and the result of the last one. The colours stay secret.
/// </summary>
sealed class MMPlaying_PlayerItem : Widget
{
    const float CompactHeight = 130;

    readonly Avatar tex_player = new();
    readonly PlayerPicture picture = new();
    readonly Label lbl_player = new()
    {
        FontSize = Theme.Body + 2, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left, AllowsTruncation = true,
    };
    readonly Label lbl_step = new() { FontSize = Theme.Small, Align = TextAlign.Left };
    readonly Badge solved = new(44) { Icon = "check", Fill = Theme.Jade, Active = false };
    readonly MMPegs l_ans = new(13);

    int index_ = -1;
    bool hasWon;

    public MMPlaying_PlayerItem()
    {
        tex_player.Add(picture);
        foreach (var widget in (Widget[])[tex_player, lbl_player, lbl_step, l_ans, solved])
            Add(widget);
    }

    /// <summary>Updates the player from the room.</summary>
    /// <param name="animate">Whether the pegs of a new guess appear one after another.</param>
    public void Show(Wolf.Player player, Wolf.PlayerInfo info, List<int> code, bool animate)
    {
        picture.Show(player);
        var isAbsent = user.room.IsAbsent(player.uid);
        tex_player.IsGrey = isAbsent;
        lbl_player.Text = player.name;
        UpdateStep(info.deck.Count, player.left ? "Player_left" : isAbsent ? "Player_offline" : null);
        l_ans.Show(info.deck is [.., var last] ? MMRules.Mastermind_GetPegs(MMCode.Read(last), code) : MMPegs.NotJudged);

        var solvedNow = new MMRules(user.room).Mastermind_HasWon(info.uid);
        if (solvedNow && !hasWon && animate)
        {
            // Hidden until the pegs have been shown.
            solved.Zoom = 0;
            Tween.Pop(solved, .3f, delay: .6f).Play();
        }
        SetAndRedraw(ref hasWon, solvedNow);
        solved.Active = hasWon;

        if (info.deck.Count != index_ + 1 && animate)
            l_ans.Play(playsSounds: false);
        SetAndRedraw(ref index_, info.deck.Count - 1);
    }

    /// <param name="absenceKey">The text key for an absent player. Null if the player is present.</param>
    void UpdateStep(int guesses, string? absenceKey)
    {
        lbl_step.Active = absenceKey != null || guesses > 0;
        lbl_step.Arguments = [guesses];
        lbl_step.Key = absenceKey ?? "MM_Leaderboard_steps";
        lbl_step.Colour = absenceKey != null ? Theme.RedDeep : Theme.Ink2;
    }

    /// <summary>Stops the animation of the pegs.</summary>
    public void Stop() => l_ans.Reset();

    protected override void ArrangeChildren()
    {
        var isTall = Size.Y > CompactHeight;
        var avatarSize = Size.Y - (isTall ? 28 : 18);
        var left = 14 + avatarSize + 20;
        var pegsLeft = Size.X - 18 - l_ans.Width;
        var middle = (left + pegsLeft - 12) / 2;
        var width = pegsLeft - 12 - left;
        var (nameDown, stepDown) = isTall ? (.26f, .53f)
            : lbl_step.Active ? (.31f, .70f)
            : (.5f, .70f);

        PlaceAt(tex_player, 14 + avatarSize / 2, .5f, new Vector2(avatarSize));
        PlaceAt(lbl_player, middle, nameDown, new Vector2(width, 50));
        PlaceAt(lbl_step, middle, stepDown, new Vector2(width, 42));
        PlaceAt(l_ans, pegsLeft + l_ans.Width / 2, .5f, new Vector2(l_ans.Width));
        PlaceAt(solved, 14 + avatarSize - 8, .5f, new Vector2(44));
        solved.Shift = new Vector2(0, 14 - avatarSize / 2);

        void PlaceAt(Widget child, float x, float down, Vector2 size) =>
            PlaceChild(child, new Vector2(x - Size.X / 2, Size.Y * (.5f - down)), size);
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 0, Size.X, Size.Y, Theme.ButtonRadius, hasWon ? Theme.JadeTint : Theme.PaperStripe);
        if (Size.Y <= CompactHeight)
            return;

        // There is a mark for each guess.
        var left = Size.Y + 6;
        var notchDistance = Math.Min(25, (Size.X - 30 - l_ans.Width - left) / MMCode.MaxGuesses);
        var usedColour = hasWon ? Theme.Jade : Theme.Ink;
        for (var i = 0; i < MMCode.MaxGuesses; i++)
            p.Box(left + i * notchDistance, Size.Y - 40, notchDistance - 5, 14, 7, i > index_ ? Colours.Rgb(0xDDD1BB) : usedColour);
    }
}
