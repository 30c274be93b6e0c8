using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>A chain from top to bottom. All texts and drawings hang on a vertical line, each beside its author.</summary>
sealed class PhonePageView : Widget
{
    const float Gap = 44, VerticalPadding = 16, LineWidth = 6;

    public PhonePageView(PhoneChain chain)
    {
        Anchor = Anchor.Top;
        Width = DrawPhoneResultItem.ItemWidth;
        Items =
        [
            .. chain.Steps.Select((step, i) => (DrawPhoneResultItem)(step.Board == null
                ? new DrawPhoneResultItem_Topic(step.Player, step.Text ?? "", i == 0)
                : new DrawPhoneResultItem_Draw(step.Player, chain.Drawings?.GetValueOrDefault(step.Board)))),
        ];
        foreach (var item in Items)
            Add(item);
    }

    public IReadOnlyList<DrawPhoneResultItem> Items { get; }

    /// <summary>The last frame in which a sheet was drawn. Only one sheet is drawn per frame.</summary>
    public long LastDrawnFrame { get; set; }

    float HeightOf(Widget item) => MeasureChild(item, DrawPhoneResultItem.ItemWidth).Y;

    protected override Vector2 MeasureContent() => new(Width, HeightFor(Width));

    protected override float HeightFor(float width) =>
        Items.Sum(HeightOf) + Gap * (Items.Count - 1) + 2 * VerticalPadding + Theme.PanelLedgeHeight;

    protected override void ArrangeChildren()
    {
        var top = Size.Y / 2 - VerticalPadding;
        for (var i = 0; i < Items.Count; i++)
        {
            var height = HeightOf(Items[i]);
            PlaceChild(Items[i], new Vector2(0, top - height / 2), new Vector2(DrawPhoneResultItem.ItemWidth, height));
            top -= height + Gap;
        }
    }

    /// <summary>The line ends at the last item that is shown.</summary>
    protected override void Draw(Painter p)
    {
        if (Items.LastOrDefault(item => item.Alpha > 0) is not { } last)
            return;
        var length = Math.Max(0, (Size.Y - last.Size.Y) / 2 - last.Position.Y - VerticalPadding - 40);
        p.Box(Size.X / 2 - LineWidth / 2, VerticalPadding + 40, LineWidth, length, 0, Theme.WhiteText2);
    }
}
