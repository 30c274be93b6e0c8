using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Songs;

/// <summary>A team with its sign and score. While a song plays, a tap on it means that the team has guessed the song.</summary>
sealed class TeamTile : Pressable
{
    const float LedgeHeight = 10;

    readonly int team;
    readonly Label name, lbl_score;
    int score;

    /// <param name="team">From 1.</param>
    public TeamTile(int team)
    {
        this.team = team;
        Name = $"btn_team_{team}";
        Anchor = Anchor.FillLeft;
        // All teams have the same width, whatever their names are.
        Width = 1;
        Grow = 1;
        Add(name = new Label("GuessSong_team")
        {
            Arguments = [TeamName(team)],
            FontSize = Theme.Body, Heavy = true, Colour = Ink, Align = TextAlign.Left,
        });
        Add(lbl_score = new Label { Text = "0", FontSize = Theme.Mega, Heavy = true, Colour = Ink, LineHeight = 1 });
    }

    int PegKind => team - 1;

    SkiaSharp.SKColor Ink => Peg.TextColour(PegKind);

    /// <summary>The team's number as a word, for example "one".</summary>
    public static string TeamName(int team) =>
        user.loc("numbers").Split('/').ElementAtOrDefault(team - 1) ?? team.ToString(CultureInfo.InvariantCulture);

    public int Score
    {
        set
        {
            if (score == value)
                return;
            var hasScored = value > score;
            score = value;
            lbl_score.Text = value.ToString(CultureInfo.InvariantCulture);
            if (hasScored && IsActive)
                Tween.Pop(lbl_score, 1.9f, Motion.Show).Play();
        }
    }

    /// <summary>A team that can't be tapped looks flat.</summary>
    float PressDepth => Enabled ? PressProgress * (LedgeHeight - 2) : LedgeHeight;

    protected override void OnAppearanceChanged() => name.Shift = lbl_score.Shift = new Vector2(0, -PressDepth);

    protected override void ArrangeChildren()
    {
        const float signWidth = 58;
        var width = Math.Min(MathF.Ceiling(name.TextWidth), Size.X - signWidth - 24);
        PlaceChild(name, new Vector2(signWidth / 2, Size.Y / 2 - 38), new Vector2(width, 48));
        PlaceChild(lbl_score, new Vector2(0, -26), new Vector2(Size.X - 16, 136));
    }

    protected override void Draw(Painter p)
    {
        var fill = Peg.SurfaceColour(PegKind);
        var depth = PressDepth;
        if (Enabled)
            p.Ledge(Size.X, Size.Y, Theme.PanelRadius, LedgeHeight, Colours.Mix(fill, Theme.Ink, .45f));
        p.Box(0, depth, Size.X, Size.Y, Theme.PanelRadius, Colours.Mix(fill, Theme.White, .16f * HoverProgress));
        Peg.PaintSign(p, PegKind, Size.X / 2 - name.Size.X / 2 - 8, 38 + depth, 19, Ink);
        DrawFocus(p, Theme.PanelRadius, LedgeHeight);
    }
}
