using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>Shown before a drawing, in place of the sheet: who will draw, and what the players have to do.</summary>
sealed class NextDrawerPanel : PaperPanel
{
    const float FaceSize = 420;

    readonly Avatar face = new(FaceSize) { Radius = Theme.PanelRadius };
    readonly PlayerPicture picture = new();
    readonly PlayerText title = new() { Align = TextAlign.Left, FontSize = Theme.H2 + 12, Anchor = Anchor.FillMiddle };
    readonly Label text =
        new() { FontSize = Theme.H3, Colour = Theme.Ink2, Align = TextAlign.Left, MaxLines = 0, Anchor = Anchor.FillMiddle };

    public NextDrawerPanel()
    {
        Padding = new Vector2(72, 60);
        face.Add(picture);
        Add(new Row
        {
            Anchor = Anchor.FillMiddle, Gap = 64,
            Children = [face, new Column { Grow = 1, Gap = Theme.Gap4, Align = 0, Children = [title, text] }],
        });
    }

    public void Show(string drawer)
    {
        var player = KnownPlayers.Find(drawer);
        var isMe = drawer == user.room.self_uid;
        var settings = user.room.settings;
        picture.Show(player);
        title.Arguments = [player.Face()];
        title.Key = isMe ? "Draw_Playing_ready" : "Draw_Playing_ready_other";
        // In time attack, the drawer has no rule to read, and can start sooner.
        text.Active = !isMe || !settings.b_timeAttack;
        text.Key = isMe ? "Draw_Playing_rule_drawer"
            : settings.b_sayAnswer ? "Draw_Playing_rule_buzz"
            : "Draw_Playing_rule_shout";
        Tween.Pop(face).Play();
    }
}
