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

    /// <summary>So many have room one above the other.</summary>
    const int Most = 2;

    readonly Portrait[] portraits;
    readonly bool secret;
    float time;

    /// <param name="settled">They have been dead for a while.</param>
    /// <param name="secret">It is told only now who they are.</param>
    /// <param name="turned">Gets the place in the list of each whom nobody knew, when the face is seen.</param>
    /// <param name="fell">Gets the place in the list of each whose light goes out.</param>
    public FallenPicture(
        IReadOnlyList<PlayerFace> players, bool settled, bool secret = false,
        Action<int>? turned = null, Action<int>? fell = null)
    {
        this.secret = secret;
        IsRow = players.Count > Most;
        Height = Portrait.Face + 24 + (IsRow ? Portrait.NameHeight : 0);
        Bleed = new Edges(60);
        Anchor = IsRow ? Anchor.Bottom : Anchor.Left;

        portraits = [.. players.Select((player, i) => new Portrait(player, secret, named: IsRow)
        {
            Turned = () => turned?.Invoke(i),
            Fell = () => fell?.Invoke(i),
        })];
        foreach (var portrait in portraits)
            Add(portrait);
        Add(new WhenShown(() =>
        {
            time = settled ? float.MaxValue : 0;
            Pose();
            StartAnimating();
        }));
    }

    /// <summary>Many stand side by side with their names below the text, few at its left.</summary>
    public bool IsRow { get; }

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
        var zoom = IsRow
            ? Math.Min(1, Size.X / Measure().X)
            : Math.Min(Size.X / (Portrait.Face + 36), Size.Y / (portraits.Length * (Portrait.Face + 36)));
        for (var i = 0; i < portraits.Length; i++)
        {
            var along = i - (portraits.Length - 1) / 2f;
            var place = IsRow ? new Vector2(along * (Portrait.Face + Gap), 0) : new Vector2(0, -along * (Portrait.Face + 36));
            portraits[i].Zoom = zoom;
            PlaceChild(portraits[i], zoom * place, portraits[i].Measure());
        }
    }
}
