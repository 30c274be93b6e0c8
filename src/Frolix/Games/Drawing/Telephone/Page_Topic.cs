using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>The page on which the player describes the previous player's drawing.</summary>
sealed class Page_Topic : PhonePage
{
    /// <summary>Seconds before a failed download is tried again.</summary>
    const double RetryInterval = 1;

    readonly RemoteDrawable sheet = new() { Anchor = Anchor.Fill };
    readonly Label lbl_empty = new("Draw_Phone_Result_nothing") { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink2, Active = false };
    readonly WaitingIndicator go_loading = new() { Active = false };
    readonly WolfRoom_BoardController board;
    readonly TopicField input_topic;

    /// <summary>Increases whenever the page is opened or closed, so that late drawings are ignored.</summary>
    int currentVisit;

    public Page_Topic(Action submit)
    {
        board = new WolfRoom_BoardController(room, sheet);
        input_topic = new TopicField("Draw_Phone_Playing_topic_hint", submit);
        Work = new Panel { Children = [sheet, lbl_empty, go_loading], Components = [board] };
    }

    public override Widget Work { get; }

    public override Widget Tools => input_topic;

    public override string SubmitTextKey => "DrawPhone_topic_finish";

    public override string TaskTextKey => "Draw_Phone_Playing_topic";

    public override int LimitMilliseconds => room.settings.draw_phone_topic_time;

    protected override Wolf.PlayerActionID Action => Wolf.PlayerActionID.draw_phone_topic_assign;

    protected override string Text => input_topic.Text.Trim();

    public override void Open(bool isReturning)
    {
        input_topic.Open();
        currentVisit++;
        OpenAsync(currentVisit).Forget();
    }

    /// <summary>Shows the latest drawing of the chain. If it is empty, an earlier drawing is shown instead.</summary>
    async Task OpenAsync(int visit)
    {
        board.Close();
        lbl_empty.Active = false;
        var turn = room.roomStatus.turn;
        var chain = rules.DrawPhoneGroup(room.self_pid, turn);
        HashSet<string> blankBoards = [];
        while (visit == currentVisit)
        {
            var id = room.connected && await room.GetAvailableBuckets() is { } boards
                ? rules.DrawPhoneBoardID(chain, turn - 1, [.. boards.Except(blankBoards)])
                : null;
            if (visit == currentVisit && id is { Length: > 0 })
                await board.InitAsStatic(id);
            if (visit != currentVisit)
                return;

            lbl_empty.Active = id?.Length == 0;
            if (lbl_empty.Active || sheet.Drawing.LastStroke() > 0)
                return;
            if (sheet.Drawing.steps.Count > 0)
                blankBoards.Add(id!); // all strokes were undone
            else
                await Clocks.Delay(RetryInterval);
        }
    }

    public override void Close()
    {
        currentVisit++;
        input_topic.Close();
        board.Close();
    }

    public override void Step(bool canWork)
    {
        // This comes first, because it ends a composition in the text field. The base method may then send the whole text.
        input_topic.Step(canWork && !IsTimeUp);
        base.Step(canWork);
        go_loading.Active = !lbl_empty.Active && sheet.Drawing.steps.Count == 0;
    }
}
