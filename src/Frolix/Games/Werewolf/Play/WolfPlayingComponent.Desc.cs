using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The texts and questions of the phases, in the middle of the table. Votes can stay visible below the texts.
/// </summary>
partial class WolfPlayingComponent
{
    /// <summary>Returns the votes to show. Null if no votes are shown.</summary>
    Func<List<Dictionary<string, List<int>>>>? func_graphs;

    DialogPanel? dialog;

    static PlayerFace Face(string? uid) => room.Player(uid).Face(Math.Max(0, room.PID(uid)));

    static PlayerFace FaceAtSeat(int pid) => Face(room.UID(pid));

    internal static PlayerFace[] ParseFaces(string? uids) => [.. SplitUids(uids).Select(Face)];

    static string[] SplitUids(string? uids) => (uids ?? "").Split(',', StringSplitOptions.RemoveEmptyEntries);

    /// <summary>Creates a button below a text.</summary>
    static Button CreateChoice(
        string key, Action action, bool enabled = true,
        ButtonKind kind = ButtonKind.Soft, string icon = "") =>
        new(kind, key, icon) { Tapped = action, Enabled = enabled, Silent = IsNight };

    static Row CreateWaitingCrew(int heads, float size = 110) =>
        new() { Height = size + 20, Children = [new WaitingIndicator(heads, size)] };

    void ComposeSingleLine(Sentence line, Widget? picture = null) => ComposeLineWithButtons(line, [], picture);

    void ComposeDoubleLines(Sentence one, Sentence two, Widget? picture = null)
    {
        CloseGraph();
        Compose(one, two, [], picture);
    }

    void ComposeLineWithButtons(Sentence line, IReadOnlyList<Widget> buttons, Widget? picture = null)
    {
        CloseGraph();
        Compose(line, "", buttons, picture);
    }

    void ComposeSingleLineOrGraph(Sentence line, Widget? picture = null) => Compose(line, "", [], picture);

    void ComposeDoubleLinesOrGraph(Sentence one, Sentence two, Widget? picture = null) => Compose(one, two, [], picture);

    void ComposeLineWithButtonsOrGraph(Sentence line, IReadOnlyList<Widget> buttons, Widget? picture = null) =>
        Compose(line, "", buttons, picture);

    void Compose(Sentence one, Sentence two, IReadOnlyList<Widget> buttons, Widget? picture)
    {
        desc.Compose(one, two, buttons, picture);
        RepeatInToast(one, two);
    }

    /// <summary>Repeats the text in a toast if the player is looking at cards or notes.</summary>
    void RepeatInToast(Sentence one, Sentence two)
    {
        if (closedEyes || state is DescState.choose_seat or DescState.choose_card || one.Key.Length == 0)
            return;
        if (!comp_card.b_showing && !comp_deck.IsOpen && !notebook.IsOpen)
            return;

        var toast = Toast.ShowText(two.Key.Length == 0 ? one.PlainText : $"{one.PlainText}\n{two.PlainText}");
        // A toast must not stay until dawn, when its text is out of date.
        toast.HideWhen = () => closedEyes || !IsOpen;
        if (one.Arguments is [PlayerFace player])
            toast.Player = player;
    }

    void ComposeGraph(Func<List<Dictionary<string, List<int>>>> graphs, bool animate)
    {
        func_graphs = graphs;
        desc.ShowsGraph = true;
        // At night, the wolves can still change their votes.
        desc.Graph.IsDecided = !IsNight;
        desc.Graph.Show(graphs(), animate);
    }

    void CloseGraph()
    {
        func_graphs = null;
        desc.ShowsGraph = false;
    }

    void UpdateGraphs()
    {
        if (func_graphs != null)
            desc.Graph.Show(func_graphs(), animate: false);
    }

    /// <summary>
    /// Reads the votes from an event's target. The keys are the choices, and the values are the seats of the voters.
    /// </summary>
    internal static Dictionary<string, List<int>> ReadGraph(string? json) =>
        Json.TryRead(json ?? "", out Dictionary<string, List<int>>? graph) ? graph : [];

    /// <summary>
    /// Asks the player to confirm a choice.
    /// The dialog stays open until the server has the answer, so that the player can send a lost answer again.
    /// </summary>
    /// <param name="confirmKey">Key of the button that confirms. Its text has the same verb as the question.</param>
    /// <param name="send">Sends the answer. Its parameter must be called when the server has the answer.</param>
    /// <param name="harms">Whether a player dies.</param>
    void Ask(Sentence question, string confirmKey, Action<Action> send, bool harms = false, string message = "")
    {
        CloseDialogs();
        DialogPanel panel = null!;
        panel = new DialogPanel(question.Key)
        {
            Buttons =
            [
                new Button(IsNight ? ButtonKind.Ghost : ButtonKind.Soft, "common_btn_cancel", takesBackKey: true)
                {
                    Tapped = CloseDialogs,
                    Silent = IsNight,
                },
                new Button(harms ? ButtonKind.Danger : ButtonKind.Primary, confirmKey)
                {
                    Tapped = () => send(() => Close(panel)),
                    Silent = IsNight,
                },
            ],
        };
        Open(panel, question, message);
    }

    /// <summary>Shows a message with a button that closes it.</summary>
    void ShowMessage(Sentence text, Action? onClosed = null, Widget? picture = null)
    {
        CloseDialogs();
        DialogPanel panel = null!;
        panel = new DialogPanel(text.Key)
        {
            Extra = picture,
            Buttons =
            [
                new Button(ButtonKind.Primary, "wolf_playing_return", takesBackKey: true)
                {
                    Silent = IsNight,
                    Tapped = () =>
                    {
                        Close(panel);
                        onClosed?.Invoke();
                    },
                },
            ],
        };
        Open(panel, text, "");
    }

    void Open(DialogPanel panel, Sentence question, string message)
    {
        panel.Arguments = question.Arguments;
        if (message.Length > 0)
            panel.Message.Key = message;
        dialog = panel;
        // The next phase closes the dialog.
        panel.GetSubject = DialogPanel.NoSubject;
        stage.Add(panel);
    }

    void CloseDialogs() => Close(dialog);

    void Close(DialogPanel? panel)
    {
        if (panel == null || panel != dialog)
            return;
        dialog = null;
        if (panel.IsActive)
            panel.Close(panel.Destroy);
        else
            panel.Destroy();
    }
}
