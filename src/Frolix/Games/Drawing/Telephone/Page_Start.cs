using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>The first page, on which each player begins a chain with something to draw.</summary>
sealed class Page_Start : PhonePage
{
    const int SampleCount = 3;

    readonly TopicField input_topic;
    readonly Label lbl_eg = new() { Anchor = Anchor.FillBottom, FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink2, Y = 20 };

    public Page_Start(Action submit)
    {
        input_topic = new TopicField("DrawPhone_hint", submit);
        Work = new PaperPanel
        {
            Anchor = Anchor.Fill,
            Children = [new Sprite("guide/relay-1") { Anchor = Anchor.Top, Width = 1160 }, lbl_eg],
        };
    }

    public override Widget Work { get; }

    public override Widget Tools => input_topic;

    public override string SubmitTextKey => "DrawPhone_topic_finish";

    public override string TaskTextKey => "Draw_Phone_Playing_start";

    protected override Wolf.PlayerActionID Action => Wolf.PlayerActionID.draw_phone_topic_assign;

    protected override string Text => input_topic.Text.Trim();

    public override void Open(bool isReturning)
    {
        lbl_eg.Key = $"DrawPhone_sample_{JUtils.Random.Next(1, SampleCount + 1)}";
        input_topic.Open();
    }

    public override void Close() => input_topic.Close();

    public override void Step(bool canWork)
    {
        base.Step(canWork);
        input_topic.Step(canWork);
        lbl_eg.Active = canWork;
    }

    protected override void Send(bool confirmed)
    {
        if (!confirmed || Text.Length > 0)
        {
            base.Send(confirmed);
            return;
        }
        Motion.Shake(input_topic);
        input_topic.Focus();
    }
}
