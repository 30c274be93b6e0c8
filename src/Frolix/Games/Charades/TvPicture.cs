using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Games.Charades;

/// <summary>The stall picture of charades: a small television shows a word, and then another.</summary>
sealed class TvPicture : ArtPanel, IAnimatedPicture, ILocalised
{
    const float MaxFontSize = 34, MaxWordWidth = 138;

    static readonly SKColor[] ScreenColours =
        [.. new[] { "draw", "relay", "song", "tiles", "dice" }.Select(g => Theme.Game(g).Field)];

    readonly Label word;
    readonly Box screen;
    string[] l_words_tv = [];
    int i_index;

    public TvPicture()
    {
        AddAt(new Sprite("game/charades"), 30, 2, 300, 200);
        AddAt(new Sprite("stall/tv"), 84, 124, 192, 127);
        screen = AddAt(new Box { Radius = 12 }, 97.5f, 153.8f, 146, 67.2f);
        word = AddAt(new Label { Heavy = true, MaxLines = 2, LineHeight = 1 }, 101, 154, 139, 67);
        i_index = JUtils.Random.Next(0, 100);
        RefreshText();
    }

    public void RefreshText()
    {
        l_words_tv = StallTexts.ReadList("ChooseGame_tv_words");
        ShowWord();
    }

    /// <summary>Shows the current word. A long word gets smaller instead of breaking.</summary>
    void ShowWord()
    {
        word.Text = l_words_tv.Length == 0 ? "" : l_words_tv[i_index % l_words_tv.Length];
        var widest = word.Text.Split(' ').Max(w => Fonts.MeasureWidth(w, MaxFontSize, heavy: true));
        word.FontSize = widest == 0 ? MaxFontSize : MathF.Floor(Math.Min(MaxFontSize, MaxFontSize * MaxWordWidth / widest));
    }

    void SetScreenLight(bool on)
    {
        screen.Colour = ScreenColours[i_index % ScreenColours.Length];
        screen.Visible = on;
    }

    public void Reset()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        word.Scale = Vector2.One;
        SetScreenLight(true);
    }

    /// <summary>
    /// Shows the next word.
    /// The screen goes dark, the word shrinks to a line and opens as another, and the screen lights up again.
    /// </summary>
    public float Play()
    {
        var play = new Sequence(this, unscaled: true)
            .Call(() => SetScreenLight(false))
            .Wait(.2)
            .Run(.15, t => StretchWord(1 - t))
            .Call(() =>
            {
                i_index++;
                ShowWord();
            })
            .Run(.25, t => StretchWord(Ease.Pop(t)))
            .Wait(.3)
            .Call(() => SetScreenLight(true));
        return (float)play.Duration;

        void StretchWord(float height) => word.Scale = new Vector2(1 + .12f * (1 - height), Math.Max(.04f, height));
    }
}
