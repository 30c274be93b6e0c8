using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Tools;

/// <summary>Tools: one of them at a time on the counter, which spins and is another one.</summary>
sealed class ToolsPicture : ArtPanel, ILivingPicture
{
    const float Half = .3f;

    readonly Sprite[] l_tools_icons;
    readonly Widget turning;

    /// <param name="icons">Pictures of the tools.</param>
    public ToolsPicture(params string[] icons)
    {
        l_tools_icons = [.. icons.Select(n => new Sprite(n) { Anchor = Anchor.Fill })];
        turning = Put(new Panel { Children = l_tools_icons });
        Show(JUtils.Random.Next(0, l_tools_icons.Length));
    }

    public void Rest()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        turning.Scale = Vector2.One;
    }

    public float Play()
    {
        new Sequence(this, unscaled: true)
            .Run(Half, t => turning.Scale = new Vector2(1 - Ease.In(t), 1))
            .Call(ShowAnother)
            .Run(Half, t => turning.Scale = new Vector2(Ease.Pop(t), 1));
        return 2 * Half;

        void ShowAnother()
        {
            var shown = Array.FindIndex(l_tools_icons, i => i.Active);
            var further = JUtils.Random.Next(1, Math.Max(2, l_tools_icons.Length));
            Show((shown + further) % l_tools_icons.Length);
        }
    }

    void Show(int icon)
    {
        for (var i = 0; i < l_tools_icons.Length; i++)
            l_tools_icons[i].Active = i == icon;
    }
}
