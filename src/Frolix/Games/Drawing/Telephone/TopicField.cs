using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>The text field for a text of the chain.</summary>
sealed class TopicField : Widget
{
    /// <summary>Longer texts don't fit on a paper strip in the album.</summary>
    const int MaxTopicLength = 60;

    /// <summary>The field shows the number of remaining letters only up to this number.</summary>
    const int MaxShownLettersLeft = 15;

    readonly InputField input;
    readonly Label lbl_lettersLeft = new()
    {
        Name = "letters left",
        Anchor = Anchor.Right, X = -28,
        FontSize = Theme.Lead, Heavy = true,
        Touchable = false,
    };

    /// <summary>Whether the field gets the keyboard focus as soon as it is visible.</summary>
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

        // Escape takes the focus from the field, which then gets it back automatically.
        // The key is meant for the screen, so it is passed on.
        // The screen's question then takes the focus too. That must not count as a second Escape.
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

    /// <param name="canWrite">
    /// Whether the player can write. Typed letters then go to this field, unless another widget has the keyboard focus.
    /// </param>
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

    /// <summary>Restores the text that the player has already sent in this turn.</summary>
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
