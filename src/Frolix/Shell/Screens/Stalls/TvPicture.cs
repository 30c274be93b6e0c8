using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Shell;

/// <summary>Charades: somebody mimes what a small television shows, and that changes every few seconds.</summary>
sealed class TvPicture : ArtPanel, ILivingPicture
{
    const float Period = 3.6f, Largest = 34, Room = 138;

    static readonly SKColor[] Screens = [.. new[] { "draw", "relay", "song", "tiles", "dice" }.Select(g => Theme.Game(g).Field)];

    readonly Label front;
    readonly Box back;
    string[] l_words_tv = [];
    float f_twn_tv;
    int i_index;

    public TvPicture()
    {
        Put(new Sprite("game/charades"), 30, 2, 300, 200);
        Put(new Sprite("stall/tv"), 84, 124, 192, 127);
        back = Put(new Box { Radius = 12, Colour = Screens[0] }, 97.5f, 153.8f, 146, 67.2f);
        front = Put(new Label { Heavy = true, Lines = 2, LineHeight = 1 }, 101, 154, 139, 67);
        Add(new WhenShown(StartAnimating));
    }

    public void Begin()
    {
        l_words_tv = StallTexts.List("ChooseGame_tv_words");
        i_index = JUtils.Random.Next(0, Math.Max(1, l_words_tv.Length));
        ShowWord();
        StartAnimating();
    }

    /// <summary>Long words are set smaller rather than broken.</summary>
    void ShowWord()
    {
        front.Text = l_words_tv.ElementAtOrDefault(i_index) ?? "";
        var widest = front.Text.Split(' ').Max(w => Fonts.Width(w, Largest, heavy: true));
        front.FontSize = widest == 0 ? Largest : MathF.Floor(Math.Min(Largest, Largest * Room / widest));
    }

    public void End() { }

    /// <summary>The screen goes dark first and lights up last; in between the word collapses to a line and opens as another one.</summary>
    protected override bool Animate(float seconds)
    {
        var a = f_twn_tv;
        var b = f_twn_tv = (a + seconds / Period) % 1;
        if (a < .65f && b >= .65f && l_words_tv.Length > 1)
        {
            i_index = (i_index + JUtils.Random.Next(1, l_words_tv.Length)) % l_words_tv.Length;
            ShowWord();
        }
        if (a < .55f && b >= .55f)
            back.Visible = false;
        if (a < .8f && b >= .8f)
        {
            back.Colour = Screens[i_index % Screens.Length];
            back.Visible = true;
        }
        var open = b switch { < .61f or > .72f => 1, < .65f => (.65f - b) / .04f, _ => Ease.Pop((b - .65f) / .07f) };
        front.Scale = new Vector2(1 + .12f * (1 - open), Math.Max(.04f, open));
        return true;
    }
}
