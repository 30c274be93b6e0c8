using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>The player says what the drawing of the one before shows.</summary>
sealed class Page_Topic : PhonePage
{
    /// <summary>Seconds after which a drawing that can't be had is asked for again.</summary>
    const double Again = 1;

    readonly RemoteDrawable sheet = new() { Anchor = Anchor.Fill };
    readonly Label lbl_empty = new("Draw_Phone_Result_nothing") { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink2, Active = false };
    readonly CrewWaiting go_loading = new() { Active = false };
    readonly WolfRoom_BoardController board;
    readonly TopicField input_topic;

    /// <summary>Counts what was opened, so that a drawing that comes too late is not shown.</summary>
    int opened;

    public Page_Topic(Action submit)
    {
        board = new WolfRoom_BoardController(room, sheet);
        input_topic = new TopicField("Draw_Phone_Playing_topic_hint", submit);
        Work = new Panel { Children = [sheet, lbl_empty, go_loading], Components = [board] };
    }

    public override Widget Work { get; }

    public override Widget Tools => input_topic;

    public override string DoneKey => "DrawPhone_topic_finish";

    public override string Task => "Draw_Phone_Playing_topic";

    public override int Limit => room.settings.draw_phone_topic_time;

    protected override Wolf.PlayerActionID Action => Wolf.PlayerActionID.draw_phone_topic_assign;

    protected override string Text => input_topic.Text.Trim();

    public override void Open(bool isBack)
    {
        input_topic.Open();
        opened++;
        OpenAsync(opened).Forget();
    }

    /// <summary>Shows the chain's newest drawing. For one that is empty an earlier one stands in.</summary>
    async Task OpenAsync(int visit)
    {
        board.Close();
        lbl_empty.Active = false;
        var turn = room.roomStatus.turn;
        var chain = rules.DrawPhoneGroup(room.self_pid, turn);
        HashSet<string> blank = [];
        while (visit == opened)
        {
            var id = room.connected && await room.GetAvailableBuckets() is { } boards
                ? rules.DrawPhoneBoardID(chain, turn - 1, [.. boards.Except(blank)])
                : null;
            if (visit == opened && id is { Length: > 0 })
                await board.InitAsStatic(id);
            if (visit != opened)
                return;

            lbl_empty.Active = id?.Length == 0;
            if (lbl_empty.Active || sheet.Drawing.LastStroke() > 0)
                return;
            if (sheet.Drawing.steps.Count > 0)
                blank.Add(id!); // all of it was undone
            else
                await Clocks.Delay(Again);
        }
    }

    public override void Close()
    {
        opened++;
        input_topic.Close();
        board.Close();
    }

    public override void Step(bool isFree)
    {
        // First, so that what is still being composed is sent too.
        input_topic.Step(isFree && !IsTimeUp);
        base.Step(isFree);
        go_loading.Active = !lbl_empty.Active && sheet.Drawing.steps.Count == 0;
    }
}
