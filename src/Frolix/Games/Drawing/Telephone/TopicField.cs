using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>Where a text for the chain is written.</summary>
sealed class TopicField : Widget
{
    /// <summary>What fits a strip of the album.</summary>
    const int Most = 60;

    /// <summary>From here on the field says how many letters are left.</summary>
    const int Few = 15;

    readonly InputField input;
    readonly Label left = new()
    {
        Name = "letters left",
        Anchor = Anchor.Right, X = -28,
        FontSize = Theme.Lead, Heavy = true,
        Touchable = false,
    };

    /// <summary>It is to get the keyboard as soon as it is seen.</summary>
    bool isWaiting;

    public TopicField(string hint, Action submit)
    {
        Anchor = Anchor.FillMiddle;
        Height = 112;
        Margin = new Edges(0, 0, 372, 0);
        Add(input = new InputField(hint)
        {
            Anchor = Anchor.FillMiddle, Height = 112,
            FontSize = Theme.H3, MostLength = Most, Inset = new Edges(28, 0, 100, 0),
            Submitted = _ => submit(),
        });
        Add(left);
        input.Placeholder.FontSize = Theme.H3;

        // The keyboard comes back by itself, so Escape is meant for the screen.
        // The question that it opens takes the keyboard too.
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
        var letters = Most - input.Text.Length;
        left.Active = letters <= Few;
        left.Text = $"{letters}";
        left.Colour = letters == 0 ? Theme.Red : Theme.Ink2;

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

    /// <summary>Takes up what this player has sent in this turn.</summary>
    public void Open()
    {
        var sent = user.room.selfPlayerAction;
        var isOfThisTurn = sent.id == Wolf.PlayerActionID.draw_phone_topic_assign && sent.turn == user.room.roomStatus.turn;
        input.Text = isOfThisTurn ? sent.target ?? "" : "";
        isWaiting = true;
    }

    public void Close()
    {
        if (input.IsFocused)
            Platform.Current.Input.Focus(null);
    }
}
