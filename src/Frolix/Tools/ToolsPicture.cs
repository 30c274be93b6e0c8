using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Tools;

/// <summary>The picture on the tools' stall. It shows one tool at a time, which spins and turns into another one.</summary>
sealed class ToolsPicture : ArtPanel, IAnimatedPicture
{
    const float HalfTurnTime = .3f;

    readonly Sprite[] l_tools_icons;
    readonly Widget spinningPanel;

    /// <param name="icons">The names of the tools' pictures.</param>
    public ToolsPicture(params string[] icons)
    {
        l_tools_icons = [.. icons.Select(n => new Sprite(n) { Anchor = Anchor.Fill })];
        spinningPanel = AddAt(new Panel { Children = l_tools_icons });
        Show(JUtils.Random.Next(0, l_tools_icons.Length));
    }

    public void Reset()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        spinningPanel.Scale = Vector2.One;
    }

    public float Play()
    {
        new Sequence(this, unscaled: true)
            .Run(HalfTurnTime, t => spinningPanel.Scale = new Vector2(1 - Ease.In(t), 1))
            .Call(ShowAnother)
            .Run(HalfTurnTime, t => spinningPanel.Scale = new Vector2(Ease.Pop(t), 1));
        return 2 * HalfTurnTime;

        void ShowAnother()
        {
            var shown = Array.FindIndex(l_tools_icons, i => i.Active);
            var offset = JUtils.Random.Next(1, Math.Max(2, l_tools_icons.Length));
            Show((shown + offset) % l_tools_icons.Length);
        }
    }

    void Show(int icon)
    {
        for (var i = 0; i < l_tools_icons.Length; i++)
            l_tools_icons[i].Active = i == icon;
    }
}
