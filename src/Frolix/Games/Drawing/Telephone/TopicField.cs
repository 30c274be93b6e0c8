using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>Where a text for the chain is written.</summary>
sealed class TopicField : Widget
{
    /// <summary>What fits a strip of the album.</summary>
    const int Most = 60;

    readonly InputField input;

    /// <summary>It is to get the keyboard as soon as it is seen.</summary>
    bool isWaiting;

    public TopicField(string hint, Action submit)
    {
        (Anchor, Height, Margin) = (Anchor.FillMiddle, 112, new Edges(0, 0, 372, 0));
        Add(input = new InputField(hint) { Anchor = Anchor.FillMiddle, Height = 112, FontSize = Theme.H3, MostLength = Most, Submitted = _ => submit() });
        input.Placeholder.FontSize = Theme.H3;
        // The keyboard comes back by itself, so Escape is meant for the screen. The question that it opens takes the keyboard too.
        var escaped = -1L;
        input.FocusChanged = focused =>
        {
            if (focused || escaped == Clocks.Frame || !Platform.Current.Input.IsPressed(Key.Escape))
                return;
            escaped = Clocks.Frame;
            Platform.Current.Input.Back();
        };
    }

    public string Text => input.Text;

    /// <param name="isFree">The player may write. What is typed is for this field then, unless the keyboard was led elsewhere.</param>
    public void Step(bool isFree)
    {
        isWaiting |= isFree && !input.Touchable;
        input.Touchable = isFree;
        if (!isFree)
            Close();
        else if (isWaiting || Platform.Current.Input.Focused == null)
            Focus();
    }

    public void Focus()
    {
        isWaiting = !input.IsActive;
        if (!isWaiting)
            input.Focus();
    }

    /// <param name="isBack">Takes up what this player has sent in this turn.</param>
    public void Open(bool isBack)
    {
        var sent = user.room.selfPlayerAction;
        input.Text = isBack && sent.id == Wolf.PlayerActionID.draw_phone_topic_assign && sent.turn == user.room.roomStatus.turn ? sent.target ?? "" : "";
        isWaiting = true;
    }

    public void Close()
    {
        if (input.IsFocused)
            Platform.Current.Input.Focus(null);
    }
}
