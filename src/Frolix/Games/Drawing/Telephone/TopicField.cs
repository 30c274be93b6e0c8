using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>Where a text for the chain is written.</summary>
sealed class TopicField : Widget
{
    /// <summary>What fits a strip of the album.</summary>
    const int MaxTopicLength = 60;

    /// <summary>From here on the field says how many letters are left.</summary>
    const int MaxShownLettersLeft = 15;

    readonly InputField input;
    readonly Label lbl_lettersLeft = new()
    {
        Name = "letters left",
        Anchor = Anchor.Right, X = -28,
        FontSize = Theme.Lead, Heavy = true,
        Touchable = false,
    };

    /// <summary>It is to get the keyboard as soon as it is seen.</summary>
    bool needsFocus;

    public TopicField(string hint, Action submit)
    {
        Anchor = Anchor.FillMiddle;
        Height = 112;
        Margin = new Edges(0, 0, 372, 0);
        Add(input = new InputField(hint)
        {
            Anchor = Anchor.FillMiddle, Height = 112,
            FontSize = Theme.H3, MaxLength = MaxTopicLength, Padding = new Edges(28, 0, 100, 0),
            Submitted = _ => submit(),
        });
        Add(lbl_lettersLeft);
        input.Placeholder.FontSize = Theme.H3;

        // The keyboard comes back by itself, so Escape is meant for the screen.
        // The question that it opens takes the keyboard too.
        var escapeFrame = -1L;
        input.FocusChanged = focused =>
        {
            if (focused || escapeFrame == Clocks.Frame || !Platform.Current.Input.IsPressed(Key.Escape))
                return;
            escapeFrame = Clocks.Frame;
            Platform.Current.Input.Back();
        };
    }

    public string Text => input.Text;

    /// <param name="canWrite">The player may write. What is typed is for this field then, unless the keyboard was led elsewhere.</param>
    public void Step(bool canWrite)
    {
        var lettersLeft = MaxTopicLength - input.Text.Length;
        lbl_lettersLeft.Active = lettersLeft <= MaxShownLettersLeft;
        lbl_lettersLeft.Text = $"{lettersLeft}";
        lbl_lettersLeft.Colour = lettersLeft == 0 ? Theme.Red : Theme.Ink2;

        needsFocus |= canWrite && !input.Touchable;
        input.Touchable = canWrite;
        if (!canWrite)
            Close();
        else if (needsFocus || Platform.Current.Input.Focused == null)
            Focus();
    }

    public void Focus()
    {
        needsFocus = !input.IsActive;
        if (!needsFocus)
            input.Focus();
    }

    /// <summary>Takes up what this player has sent in this turn.</summary>
    public void Open()
    {
        var sent = user.room.selfPlayerAction;
        var isOfThisTurn = sent.id == Wolf.PlayerActionID.draw_phone_topic_assign && sent.turn == user.room.roomStatus.turn;
        input.Text = isOfThisTurn ? sent.target ?? "" : "";
        needsFocus = true;
    }

    public void Close()
    {
        if (input.IsFocused)
            Platform.Current.Input.Focus(null);
    }
}
