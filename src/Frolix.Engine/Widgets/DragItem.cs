using System.Numerics;

namespace Frolix.Engine;

/// <summary>
/// A widget that the user can drag to a <see cref="DropTarget"/>. While it is dragged,
/// a picture of it follows the pointer above everything else. The item itself keeps its position in the layout
/// until a target takes it. In a scroll view, set a <see cref="HoldTime"/>,
/// or set <see cref="Widget.DragDirections"/> to the direction in which the view doesn't scroll.
/// </summary>
public class DragItem : Widget
{
    double pressedAt;
    bool isWaitingForHold;
    long pointer = -1;
    CarriedPicture? picture;
    DropTarget? hoveredTarget;

    public DragItem()
    {
        Touchable = true;
        DragDirections = DragAxes.Both;
    }

    /// <summary>Called before the item is picked up. False prevents that.</summary>
    public Func<bool>? CanPickUp { get; set; }

    /// <summary>Seconds that a finger must rest on the item to pick it up. 0 picks it up as soon as it is dragged.</summary>
    public float HoldTime { get; set; }

    /// <summary>The parent of the dragged picture. Null for the scene's root.</summary>
    public SceneObject? Layer { get; set; }

    /// <summary>The size of the item while it is dragged, as a multiple of its normal size.</summary>
    public float CarriedScale { get; set; } = 1.08f;

    /// <summary>The opacity of the item itself while its picture is dragged.</summary>
    public float LeftBehindAlpha { get; set; }

    /// <summary>Called when the item has been picked up.</summary>
    public Action? PickedUp;

    /// <summary>Called when the item has been dropped, with the target that has taken it, or with null.</summary>
    public Action<DropTarget?>? LetGo;

    public bool IsCarried => pointer >= 0;

    protected internal override bool TakesDrag(DragAxes direction) =>
        HoldTime <= 0
        && pointer < 0
        && base.TakesDrag(direction)
        && CanPickUp?.Invoke() != false;

    protected internal override void OnPress(bool down)
    {
        base.OnPress(down);
        isWaitingForHold = down && HoldTime > 0;
        pressedAt = Clocks.UnscaledTime;
        if (isWaitingForHold)
            StartAnimating();
    }

    protected internal override bool Animate(float seconds)
    {
        if (!isWaitingForHold || Clocks.UnscaledTime - pressedAt < HoldTime)
            return isWaitingForHold;
        isWaitingForHold = false;
        if (pointer < 0 && CanPickUp?.Invoke() != false)
            Platform.Current.Input.BeginDrag(this);
        return false;
    }

    protected internal override void OnDragStart(DragStep step)
    {
        picture?.Destroy();
        pointer = step.Pointer;
        picture = new CarriedPicture(this, Layer ?? Scene!.Root, step.Position - step.Total);
        TemporaryAlpha = LeftBehindAlpha;
        PickedUp?.Invoke();
        base.OnDragStart(step);
        Follow(step);
    }

    protected internal override void OnDrag(DragStep step)
    {
        if (step.Pointer != pointer)
            return;
        Follow(step);
        base.OnDrag(step);
    }

    void Follow(DragStep step)
    {
        picture?.Follow(step.Position);
        Enter(Scene == null ? null : InputState.FindTarget(Scene, step.Position, this));
    }

    void Enter(DropTarget? target)
    {
        if (target == hoveredTarget)
            return;
        hoveredTarget?.Hovered?.Invoke(null);
        hoveredTarget = target;
        hoveredTarget?.Hovered?.Invoke(this);
    }

    protected internal override void OnDragEnd(DragStep step)
    {
        if (step.Pointer != pointer)
            return;
        Follow(step);
        base.OnDragEnd(step);
        if (pointer >= 0)
            Drop(hoveredTarget);
    }

    void Drop(DropTarget? target)
    {
        pointer = -1;
        Enter(null);
        target?.Receive(this);
        LetGo?.Invoke(target);

        if (picture == null)
            return;
        // The picture flies to the item's current position, which the target may have changed.
        if (target is { HidesPictureOnDrop: true })
            RemovePicture();
        else
            picture.FlyToItem();
    }

    /// <summary>Removes the dragged picture and shows the item again.</summary>
    void RemovePicture()
    {
        picture?.Destroy();
        picture = null;
        TemporaryAlpha = 1;
    }

    private protected override void OnActiveChanged(bool active)
    {
        base.OnActiveChanged(active);
        if (active)
            return;
        isWaitingForHold = false;
        pointer = -1;
        Enter(null);
        RemovePicture();
    }

    /// <summary>The picture that follows the pointer, and then flies to the item.</summary>
    sealed class CarriedPicture : Widget
    {
        const float LiftTime = .09f, FlightTime = .24f;

        readonly DragItem item;
        readonly SceneRenderer renderer = new();
        readonly Vector2 grip;
        float liftProgress;
        float flightProgress = -1;
        Vector2 flightStart;

        /// <param name="grabPoint">The point of the scene at which the item was picked up.</param>
        public CarriedPicture(DragItem item, SceneObject layer, Vector2 grabPoint)
        {
            this.item = item;
            Width = item.Size.X;
            Height = item.Size.Y;
            var all = item.Bounds();
            // The item may be smaller now than its picture later, because it is pressed.
            all.Inflate(Width / 8, Height / 8);
            Bleed = new Edges(-all.Left - Width / 2, -all.Top - Height / 2, all.Right - Width / 2, all.Bottom - Height / 2);

            layer.Add(this);
            grip = item.WorldPosition - grabPoint;
            CopyScaleAndRotation();
            Scene!.Layout();
            WorldPosition = item.WorldPosition;
            StartAnimating();
        }

        public void Follow(Vector2 pointer) => WorldPosition = pointer + grip;

        public void FlyToItem()
        {
            flightProgress = 0;
            flightStart = WorldPosition;
            StartAnimating();
        }

        /// <summary>Matches the item's size and rotation on the screen, even if the layer has a different scale.</summary>
        void CopyScaleAndRotation()
        {
            if (!Matrix3x2.Invert(Parent!.WorldMatrix, out var layer))
                return;
            var m = item.WorldMatrix * layer;
            Zoom = MathF.Sqrt(MathF.Abs(m.GetDeterminant())) * (1 + (item.CarriedScale - 1) * liftProgress);
            Rotation = -MathF.Atan2(m.M12, m.M11) * 180 / MathF.PI;
        }

        protected internal override bool Animate(float seconds)
        {
            liftProgress = Math.Clamp(liftProgress + (flightProgress < 0 ? seconds : -seconds) / LiftTime, 0, 1);
            CopyScaleAndRotation();
            if (flightProgress < 0)
                return liftProgress < 1;

            flightProgress += seconds / FlightTime;
            if (flightProgress >= 1)
            {
                item.RemovePicture();
                return false;
            }
            var left = 1 - flightProgress;
            WorldPosition = Vector2.Lerp(item.WorldPosition, flightStart, left * left * left);
            return true;
        }

        protected internal override void Draw(Painter painter) => renderer.DrawCopy(item, painter);
    }
}

/// <summary>Allows the user to drop a <see cref="DragItem"/> on the component's object.</summary>
public sealed class DropTarget : Component
{
    /// <summary>Whether the target accepts an item. Null accepts all.</summary>
    public Func<DragItem, bool>? Filter { get; set; }

    /// <summary>Handles a dropped item. If null, the item becomes a child of the target's object.</summary>
    public Action<DragItem>? Dropped { get; set; }

    /// <summary>Called with an accepted item when it is dragged over the target, and with null when it leaves.</summary>
    public Action<DragItem?>? Hovered { get; set; }

    /// <summary>Whether the dragged picture disappears when it is dropped here, instead of flying to the item.</summary>
    public bool HidesPictureOnDrop { get; set; }

    internal bool Accepts(DragItem item) => Filter?.Invoke(item) != false;

    internal void Receive(DragItem item)
    {
        if (Dropped != null)
            Dropped(item);
        else
            Object.Add(item);
    }
}
