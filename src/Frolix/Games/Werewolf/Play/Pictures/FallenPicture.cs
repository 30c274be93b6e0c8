using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>Those who have just died, one after another.</summary>
sealed class FallenPicture : Widget
{
    const float Gap = 64;

    /// <summary>Seconds until the first face is seen that nobody knows yet, and the most that all of them take.</summary>
    const float RevealDelay = .9f, MaxTotalTime = 4.4f;

    /// <summary>So many have room one above the other.</summary>
    const int MaxStackedPortraits = 2;

    readonly Portrait[] portraits;
    readonly bool isSecret;
    float elapsed;

    /// <param name="isFinished">They have been dead for a while.</param>
    /// <param name="isSecret">It is told only now who they are.</param>
    /// <param name="onTurned">Gets the place in the list of each whom nobody knew, when the face is seen.</param>
    /// <param name="onFell">Gets the place in the list of each whose light goes out.</param>
    public FallenPicture(
        IReadOnlyList<PlayerFace> players, bool isFinished, bool isSecret = false,
        Action<int>? onTurned = null, Action<int>? onFell = null)
    {
        this.isSecret = isSecret;
        IsRow = players.Count > MaxStackedPortraits;
        Height = Portrait.FaceSize + 24 + (IsRow ? Portrait.NameHeight : 0);
        Bleed = new Edges(60);
        Anchor = IsRow ? Anchor.Bottom : Anchor.Left;

        portraits = [.. players.Select((player, i) => new Portrait(player, isSecret, hasName: IsRow)
        {
            Turned = () => onTurned?.Invoke(i),
            Fell = () => onFell?.Invoke(i),
        })];
        foreach (var portrait in portraits)
            Add(portrait);
        Add(new WhenShown(() =>
        {
            elapsed = isFinished ? float.MaxValue : 0;
            Pose();
            StartAnimating();
        }));
    }

    /// <summary>Many stand side by side with their names below the text, few at its left.</summary>
    public bool IsRow { get; }

    /// <summary>Seconds from one to the next.</summary>
    float PortraitInterval => Math.Min(isSecret ? 1.5f : .45f, (MaxTotalTime - portraits[0].TotalTime) / Math.Max(1, portraits.Length - 1));

    protected override bool IsDrawn => false;

    protected override Vector2 MeasureContent() => new(portraits.Length * (Portrait.FaceSize + Gap), Height);

    protected override bool Animate(float seconds)
    {
        elapsed += seconds;
        Pose();
        return elapsed < RevealDelay + PortraitInterval * (portraits.Length - 1) + portraits[0].TotalTime;
    }

    void Pose()
    {
        for (var i = 0; i < portraits.Length; i++)
            portraits[i].Pose(elapsed - (isSecret ? RevealDelay : 0) - i * PortraitInterval);
    }

    protected override void ArrangeChildren()
    {
        // There is room for all of them.
        var zoom = IsRow
            ? Math.Min(1, Size.X / Measure().X)
            : Math.Min(Size.X / (Portrait.FaceSize + 36), Size.Y / (portraits.Length * (Portrait.FaceSize + 36)));
        for (var i = 0; i < portraits.Length; i++)
        {
            var offset = i - (portraits.Length - 1) / 2f;
            var position = IsRow ? new Vector2(offset * (Portrait.FaceSize + Gap), 0) : new Vector2(0, -offset * (Portrait.FaceSize + 36));
            portraits[i].Zoom = zoom;
            PlaceChild(portraits[i], zoom * position, portraits[i].Measure());
        }
    }
}
