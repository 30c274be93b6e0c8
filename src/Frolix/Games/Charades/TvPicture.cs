using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Games.Charades;

/// <summary>Charades: somebody mimes what a small television shows, and then it shows something else.</summary>
sealed class TvPicture : ArtPanel, ILivingPicture, ILocalised
{
    const float Largest = 34, Room = 138;

    static readonly SKColor[] Screens = [.. new[] { "draw", "relay", "song", "tiles", "dice" }.Select(g => Theme.Game(g).Field)];

    readonly Label front;
    readonly Box back;
    string[] l_words_tv = [];
    int i_index;

    public TvPicture()
    {
        Put(new Sprite("game/charades"), 30, 2, 300, 200);
        Put(new Sprite("stall/tv"), 84, 124, 192, 127);
        back = Put(new Box { Radius = 12 }, 97.5f, 153.8f, 146, 67.2f);
        front = Put(new Label { Heavy = true, Lines = 2, LineHeight = 1 }, 101, 154, 139, 67);
        i_index = JUtils.Random.Next(0, 100);
        RefreshText();
    }

    public void RefreshText()
    {
        l_words_tv = StallTexts.List("ChooseGame_tv_words");
        ShowWord();
    }

    /// <summary>Long words are set smaller rather than broken.</summary>
    void ShowWord()
    {
        front.Text = l_words_tv.Length == 0 ? "" : l_words_tv[i_index % l_words_tv.Length];
        var widest = front.Text.Split(' ').Max(w => Fonts.Width(w, Largest, heavy: true));
        front.FontSize = widest == 0 ? Largest : MathF.Floor(Math.Min(Largest, Largest * Room / widest));
    }

    void Light(bool on)
    {
        back.Colour = Screens[i_index % Screens.Length];
        back.Visible = on;
    }

    public void Rest()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        front.Scale = Vector2.One;
        Light(true);
    }

    /// <summary>The screen goes dark first and lights up last; in between the word collapses to a line and opens as another one.</summary>
    public float Play()
    {
        var play = new Sequence(this, unscaled: true)
            .Call(() => Light(false))
            .Wait(.2)
            .Run(.15, t => Open(1 - t))
            .Call(() =>
            {
                i_index++;
                ShowWord();
            })
            .Run(.25, t => Open(Ease.Pop(t)))
            .Wait(.3)
            .Call(() => Light(true));
        return (float)play.Duration;

        void Open(float open) => front.Scale = new Vector2(1 + .12f * (1 - open), Math.Max(.04f, open));
    }
}
