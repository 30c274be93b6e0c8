using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>Those who have just died, one after another.</summary>
sealed class FallenPicture : Widget
{
    const float Gap = 64;

    /// <summary>Seconds until the first face is seen that nobody knows yet, and the most that all of them take.</summary>
    const float Suspense = .9f, Longest = 4.4f;

    readonly Portrait[] portraits;
    readonly bool secret;
    float time;

    /// <param name="settled">They have been dead for a while.</param>
    /// <param name="secret">It is told only now who they are. Then they stand side by side with their names, else one above the other at the left of the text.</param>
    /// <param name="turned">Runs when a face is seen that nobody knew.</param>
    /// <param name="fell">Gets the place in the list of each whose light goes out.</param>
    public FallenPicture(IReadOnlyList<PlayerFace> players, bool settled, bool secret = false, Action? turned = null, Action<int>? fell = null)
    {
        this.secret = secret;
        Height = Portrait.Face + 24 + (secret ? Portrait.NameHeight : 0);
        Bleed = new Edges(60);
        Anchor = secret ? Anchor.Bottom : Anchor.Left;
        portraits = [.. players.Select((player, i) => new Portrait(player, secret) { Turned = turned, Fell = () => fell?.Invoke(i) })];
        foreach (var portrait in portraits)
            Add(portrait);
        Add(new WhenShown(() =>
        {
            time = settled ? float.MaxValue : 0;
            Pose();
            StartAnimating();
        }));
    }

    /// <summary>Seconds from one to the next.</summary>
    float Apart => Math.Min(secret ? 1.5f : .45f, (Longest - portraits[0].Length) / Math.Max(1, portraits.Length - 1));

    protected override bool IsDrawn => false;

    protected override Vector2 MeasureContent() => new(portraits.Length * (Portrait.Face + Gap), Height);

    protected override bool Animate(float seconds)
    {
        time += seconds;
        Pose();
        return time < Suspense + Apart * (portraits.Length - 1) + portraits[0].Length;
    }

    void Pose()
    {
        for (var i = 0; i < portraits.Length; i++)
            portraits[i].Pose(time - (secret ? Suspense : 0) - i * Apart);
    }

    protected override void ArrangeChildren()
    {
        // There is room for all of them.
        var zoom = !secret ? Math.Min(Size.X / (Portrait.Face + 36), Size.Y / (portraits.Length * (Portrait.Face + 36))) : Math.Min(1, Size.X / Measure().X);
        for (var i = 0; i < portraits.Length; i++)
        {
            var along = i - (portraits.Length - 1) / 2f;
            portraits[i].Zoom = zoom;
            PlaceChild(portraits[i], zoom * (secret ? new Vector2(along * (Portrait.Face + Gap), 0) : new Vector2(0, -along * (Portrait.Face + 36))), portraits[i].Measure());
        }
    }
}
