using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>Tools: one of them at a time on the counter; now and then it spins and is another one.</summary>
sealed class ToolsPicture : ArtPanel, ILivingPicture
{
    const string Loop = "spin_animations", Swap = "spin_animations_sub";
    const float Half = .3f;

    readonly Sprite[] l_tools_icons;
    readonly Widget turning;

    /// <param name="icons">Pictures of the tools.</param>
    public ToolsPicture(IEnumerable<string> icons)
    {
        l_tools_icons = [.. icons.Select(n => new Sprite(n) { Anchor = Anchor.Fill })];
        turning = Put(new Panel { Children = l_tools_icons });
        // The second half lasts longer, so that one has time to see what it is.
        turning.Tweens["spin"] =
        [
            Tween.Scale(turning, Vector2.One, new Vector2(0, 1), Half, ease: Ease.In),
            Tween.Scale(turning, new Vector2(0, 1), Vector2.One, Half, delay: Half, ease: Ease.Pop),
            Tween.Value(turning, _ => { }, 2),
        ];
    }

    public void Begin()
    {
        End();
        Show(JUtils.Random.Next(0, l_tools_icons.Length));
        turning.Tweens.Reset("spin");
        Spin();
    }

    void Spin()
    {
        var seconds = turning.Tweens.Play("spin");
        if (l_tools_icons.Length > 1)
            new Sequence(Swap, unscaled: true).Wait(Half).Call(() => Show((Array.FindIndex(l_tools_icons, i => i.Active) + JUtils.Random.Next(1, l_tools_icons.Length)) % l_tools_icons.Length));
        new Sequence(Loop, unscaled: true).Wait(seconds + 1).Call(Spin);
    }

    void Show(int icon)
    {
        for (var i = 0; i < l_tools_icons.Length; i++)
            l_tools_icons[i].Active = i == icon;
    }

    public void End()
    {
        Platform.Current.Scene.Sequences.Kill(Loop);
        Platform.Current.Scene.Sequences.Kill(Swap);
    }
}
