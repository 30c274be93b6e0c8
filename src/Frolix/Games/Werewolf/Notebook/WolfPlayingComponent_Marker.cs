using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>A choice of guesses for another player: a role in the game, a side, or none. It opens beside that player.</summary>
sealed class WolfPlayingComponent_Marker : Widget
{
    const int Columns = 3;

    static readonly Wolf.JobID[][] Groups =
    [
        [Wolf.JobID.bad, Wolf.JobID.wolf, .. Roles.SpecialJobs(wolves: true)],
        [Wolf.JobID.good, Wolf.JobID.peasant, Wolf.JobID.none],
        [Wolf.JobID.god, .. Roles.SpecialJobs(wolves: false)],
    ];

    readonly UIGrid grid = new() { Columns = Columns, CellSize = new(188, 150), Gap = 4 };
    readonly PaperPanel spr_panels;
    Vector2 seatPosition;

    public WolfPlayingComponent_Marker()
    {
        Anchor = Anchor.Fill;
        Touchable = true;
        Active = false;
        Tapped = Close;

        Add(spr_panels = new RaisedPanel
        {
            Padding = new(28, 24), Touchable = true,
            Children =
            [
                new Column
                {
                    Gap = Theme.Gap3,
                    Children =
                    [
                        new Row
                        {
                            Gap = Theme.Gap3,
                            Children =
                            [
                                new SurfaceLabel("Wolf_Playing_marker_title")
                                {
                                    Width = 484,
                                    FontSize = Theme.Lead, Heavy = true, Align = TextAlign.Left,
                                },
                                new IconButton("close", ButtonKind.Soft, 64, takesBackKey: true) { Tapped = Close },
                            ],
                        },
                        grid,
                    ],
                },
            ],
        });
        this.Tweens["both"] = [Tween.Fade(this, 0, 1, Motion.Quick), Tween.Rise(spr_panels, 24)];
    }

    /// <param name="seat">The seat of the other player.</param>
    /// <param name="onSet">Called with the guessed role.</param>
    public void Open(Widget seat, Action<Wolf.JobID> onSet)
    {
        var settings = user.room.settings;
        grid.Clear();
        foreach (var group in Groups)
        {
            foreach (var job in group.Where(IsOffered))
            {
                grid.Add(new MarkerButton(job)
                {
                    Tapped = () =>
                    {
                        onSet(job);
                        Close();
                    },
                });
            }
            // Each group begins in a new row.
            while (grid.Children.Count % Columns > 0)
                grid.Add(new Widget());
        }

        seatPosition = seat.WorldPosition;
        Relayout();
        this.Tweens.EnableAndPlay("both");

        bool IsOffered(Wolf.JobID job) => Roles.Find(job) is not { IsPlain: false } special || special.IsIn(settings);
    }

    public void Close()
    {
        if (Active)
            this.Tweens.PlayAndDisable("both", false);
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var zoom = Math.Min(1, Size.X / Theme.StageWidth);
        spr_panels.Zoom = zoom;
        var size = spr_panels.Measure();
        var maxOffset = Vector2.Max(default, (Size - size * zoom) / 2 - new Vector2(Theme.Gap4));
        // The panel is beside the player, who stays visible.
        var position = FromWorld(seatPosition);
        position.X += (position.X > 0 ? -1 : 1) * (size.X / 2 + 110) * zoom;
        PlaceChild(spr_panels, Vector2.Clamp(position, -maxOffset, maxOffset), size);
    }

    /// <summary>A panel with a shadow, which is visible even on paper of the same colour.</summary>
    sealed class RaisedPanel : PaperPanel
    {
        public RaisedPanel() => Bleed = new Edges(170);

        protected override void Draw(Painter painter)
        {
            DialogCard.PaintShadow(painter, Size, Radius);
            base.Draw(painter);
        }
    }

    sealed class MarkerButton : Pressable
    {
        readonly Sprite spr;
        readonly SurfaceLabel nameLabel;

        public MarkerButton(Wolf.JobID job)
        {
            Anchor = Anchor.Fill;
            Name = $"mark {job}";
            var key = job switch
            {
                Wolf.JobID.good => "wolf_camp_peasant",
                Wolf.JobID.bad => "wolf_camp_wolf",
                Wolf.JobID.god => "Wolf_Playing_marker_god",
                Wolf.JobID.none => "Wolf_Playing_marker_none",
                _ => $"wolf_job_{job}",
            };
            Add(spr = new Sprite("marker/" + RolePictures.NameOf(job)));
            Add(nameLabel = new SurfaceLabel(key) { FontSize = Theme.MinFontSize, Heavy = true });
        }

        protected override void OnAppearanceChanged() => spr.Zoom = 1 + .08f * HoverProgress - .08f * PressProgress;

        protected override void ArrangeChildren()
        {
            PlaceChild(spr, new Vector2(0, 18), new Vector2(104));
            PlaceChild(nameLabel, new Vector2(0, -56), new Vector2(Size.X, 36));
        }

        protected override void Draw(Painter p) => DrawFocus(p, Theme.FieldRadius);
    }
}
