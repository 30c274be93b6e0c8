using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>The players who have just died, one after another.</summary>
sealed class FallenPicture : Widget
{
    const float Gap = 64;

    /// <summary>Seconds before the first secret face is revealed, and the maximum time for all faces.</summary>
    const float RevealDelay = .9f, MaxTotalTime = 4.4f;

    /// <summary>How many portraits fit above each other.</summary>
    const int MaxStackedPortraits = 2;

    readonly Portrait[] portraits;
    readonly bool isSecret;
    float elapsed;

    /// <param name="isFinished">Whether to skip the animation.</param>
    /// <param name="isSecret">Whether the players don't know yet who has died.</param>
    /// <param name="onTurned">Called with the index of each player whose face is revealed.</param>
    /// <param name="onFell">Called with the index of each player whose picture turns grey.</param>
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

    /// <summary>
    /// Whether the portraits are next to each other, with names, below the text.
    /// If not, they are to the left of the text.
    /// </summary>
    public bool IsRow { get; }

    /// <summary>Seconds between two portraits.</summary>
    float PortraitInterval =>
        Math.Min(isSecret ? 1.5f : .45f, (MaxTotalTime - portraits[0].TotalTime) / Math.Max(1, portraits.Length - 1));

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
        // The portraits get smaller until all of them fit.
        var zoom = IsRow
            ? Math.Min(1, Size.X / Measure().X)
            : Math.Min(Size.X / (Portrait.FaceSize + 36), Size.Y / (portraits.Length * (Portrait.FaceSize + 36)));
        for (var i = 0; i < portraits.Length; i++)
        {
            var offset = i - (portraits.Length - 1) / 2f;
            var position = IsRow
                ? new Vector2(offset * (Portrait.FaceSize + Gap), 0)
                : new Vector2(0, -offset * (Portrait.FaceSize + 36));
            portraits[i].Zoom = zoom;
            PlaceChild(portraits[i], zoom * position, portraits[i].Measure());
        }
    }
}
