using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>The record of all votes, with a page for each day. A run-off is below the first vote.</summary>
sealed class WolfPlayingComponent_Record : PaperPanel
{
    readonly SurfaceLabel lbl_title = new() { Anchor = Anchor.FillTop, FontSize = Theme.H2, Heavy = true };
    readonly PlayerText lbl_outcome = new()
    {
        Anchor = Anchor.FillBottom, Y = 24,
        FontSize = Theme.H3, Align = TextAlign.Centre,
        Margin = new Edges(160, 0),
    };
    readonly VoteGraph graph = new()
    {
        Margin = new Edges(120, 104, 120, 168),
        DividerKey = "wolf_txt_resolve",
        IsVoteRecord = true, MaxScale = 2.2f,
    };
    readonly WaitingIndicator go_empty = new(5, 150);
    readonly IconButton btn_prev, btn_next;
    readonly PageDots grid_page = new() { Anchor = Anchor.Bottom, Y = -16 };

    /// <summary>The day on the page, as the room counts it. -1 for the last day.</summary>
    int day = -1;

    /// <summary>How many votes had been announced when the page was updated.</summary>
    int shownVoteCount;

    public WolfPlayingComponent_Record(Action close)
    {
        Anchor = Anchor.Fill;
        Touchable = true;
        Add(lbl_title);
        Add(graph);
        Add(go_empty);
        Add(lbl_outcome);
        Add(grid_page);
        Add(btn_prev = new IconButton("back", ButtonKind.Soft, 100) { Anchor = Anchor.Left, Tapped = () => TurnPage(-1) });
        Add(btn_next = new IconButton("next", ButtonKind.Soft, 100) { Anchor = Anchor.Right, Tapped = () => TurnPage(1) });
        Add(new IconButton("close", ButtonKind.Soft, takesBackKey: true) { Anchor = Anchor.TopRight, Tapped = close, Y = -6 });
    }

    static WolfRoom room => user.room;

    /// <summary>
    /// The votes whose results have been announced. After a vote, the table first counts the votes one by one.
    /// </summary>
    static IEnumerable<Wolf.RoomEvent> AnnouncedVotes =>
        room.roomEvents.Where(ev => ev.id is Wolf.EventID.day_result or Wolf.EventID.resolve_result && !IsBeingCounted(ev));

    static List<Wolf.RoomEvent> l_events =>
        [.. AnnouncedVotes.Where(ev => ev.id == Wolf.EventID.day_result).OrderBy(ev => ev.day)];

    static bool IsBeingCounted(Wolf.RoomEvent vote)
    {
        var status = room.roomStatus;
        var state = vote.id == Wolf.EventID.day_result ? Wolf.StateID.day : Wolf.StateID.day_resolve;
        return (vote.day, state) == (status.day, status.state) && !(status.state_ended && room.GameNow >= status.state_step);
    }

    /// <summary>Shows the last vote.</summary>
    public void Open()
    {
        day = -1;
        Refresh();
    }

    void TurnPage(int step)
    {
        var pages = l_events;
        day = pages[Math.Clamp(pages.FindIndex(ev => ev.day == day) + step, 0, pages.Count - 1)].day;
        Refresh();
    }

    /// <summary>Must be called in every frame while the record is open.</summary>
    public void Step()
    {
        if (shownVoteCount != AnnouncedVotes.Count())
            Refresh();
    }

    /// <summary>Updates the page from the room.</summary>
    void Refresh()
    {
        shownVoteCount = AnnouncedVotes.Count();
        var pages = l_events;
        var index = pages.FindIndex(ev => ev.day == day);
        if (index < 0)
            index = pages.Count - 1;

        btn_prev.Active = index > 0;
        btn_next.Active = index < pages.Count - 1;
        grid_page.Count = pages.Count;
        grid_page.Page = index;
        lbl_outcome.Active = graph.Active = index >= 0;
        go_empty.Active = index < 0;
        if (index < 0)
        {
            lbl_title.Key = "wolf_txt_record_empty";
            return;
        }

        var vote = pages[index];
        var runOff = AnnouncedVotes.FirstOrDefault(ev => ev.id == Wolf.EventID.resolve_result && ev.day == vote.day);
        day = vote.day;
        // The room counts from the first night and adds 1 at dawn, so the first day is 2.
        lbl_title.Key = "wolf_txt_day";
        lbl_title.Arguments = [WolfPlayingComponent.Number(day - 1)];
        Wolf.RoomEvent[] votes = runOff == null ? [vote] : [vote, runOff];
        graph.Show([.. votes.Select(ev => WolfPlayingComponent.ReadGraph(ev.target))], animate: false);

        var outcome = (runOff ?? vote).next;
        if (outcome is { id: Wolf.EventID.day_kill or Wolf.EventID.resolve_kill }
            && WolfPlayingComponent.ParseFaces(outcome.target) is [var executed, .. var followers])
        {
            lbl_outcome.Key = followers.Length == 0 ? "wolf_txt_record_vote_end" : "wolf_txt_day_vote_end_1_multiple";
            lbl_outcome.Arguments = [executed, followers];
        }
        else
        {
            lbl_outcome.Key = "wolf_txt_record_vote_skip";
            lbl_outcome.Arguments = [];
        }
    }

    /// <summary>Dots that show the position of the current page.</summary>
    sealed class PageDots : Widget
    {
        const float DotDistance = 36;
        int count, page;

        public int Count
        {
            get => count;
            set => SetAndRelayout(ref count, value);
        }

        public int Page
        {
            get => page;
            set => SetAndRedraw(ref page, value);
        }

        protected override Vector2 MeasureContent() => new(Math.Max(1, count) * DotDistance, 24);

        protected override void Draw(Painter p)
        {
            var colour = Theme.TextOn(this);
            for (var i = 0; i < count && count > 1; i++)
                p.Dot((i + .5f) * DotDistance, Size.Y / 2, i == page ? 11 : 7, i == page ? colour : Colours.Fade(colour, .35f));
        }
    }
}
