using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Devtools;

/// <summary>
/// The page of a small developer tool, with its inputs on the left and its log on the right.
/// The texts aren't translated.
/// </summary>
sealed class ToolPage
{
    const int MaxLines = 300;
    const float FormWidth = 700;

    readonly Column form = new() { Anchor = Anchor.FillTop, Gap = Theme.Gap3, Align = 0 };
    readonly Column lines = new() { Anchor = Anchor.FillTop, Gap = Theme.Gap1, Align = 0 };
    readonly ScrollView reportScroll;

    /// <param name="help">Explains the tool. It is shown above the inputs.</param>
    public ToolPage(string title, string help)
    {
        LogPanel = new PaperPanel
        {
            Anchor = Anchor.Fill,
            Children = [reportScroll = new ScrollView { Children = [lines] }],
        };
        Screen = new StagePanel
        {
            Top = new TopBar { Label = { Text = title } },
            Content =
            [
                new PaperPanel
                {
                    Anchor = Anchor.FillLeft, Width = FormWidth,
                    Children = [new ScrollView { Children = [form] }],
                },
                new Panel
                {
                    Margin = new(FormWidth + Theme.PanelGap, 0, 0, 0),
                    Children = [LogPanel],
                },
            ],
        };
        Add(CreateText(help, Theme.Ink2));
    }

    public StagePanel Screen { get; }

    /// <summary>The panel with the log. Other contents on the right are added to its parent.</summary>
    public PaperPanel LogPanel { get; }

    public T Add<T>(T widget) where T : Widget
    {
        form.Add(widget);
        return widget;
    }

    public InputField AddField(string name, string text = "")
    {
        Add(CreateText(name, Theme.Ink));
        return Add(new InputField { Anchor = Anchor.FillMiddle, MaxLength = 500, Text = text });
    }

    public Button AddButton(string text, Action tapped) =>
        Add(new SoftButton { Text = text, Height = 72, Anchor = Anchor.FillMiddle, Tapped = tapped });

    /// <summary>Adds a button for an asynchronous action. Errors are shown in the log.</summary>
    public Button AddButton(string text, Func<Task> work) => AddButton(text, new Action(() => RunAndReport(work).Forget()));

    async Task RunAndReport(Func<Task> work)
    {
        try
        {
            await work();
        }
        catch (Exception e)
        {
            Log(e.Message);
        }
    }

    /// <summary>Adds a line to the page's log and to the platform's log.</summary>
    public void Log(string line)
    {
        Engine.Log.Info(line);
        if (Screen.IsDestroyed)
            return;

        var label = CreateText(line, Theme.Ink);
        lines.Add(label);
        if (lines.Children.Count > MaxLines)
            lines.Children[0].Destroy();
        reportScroll.Reveal(label, animated: false);
    }

    public void ClearLog() => lines.Clear();

    static Label CreateText(string text, SkiaSharp.SKColor colour) => new()
    {
        Text = text, FontSize = Theme.Small, Colour = colour, Align = TextAlign.Left,
        Anchor = Anchor.FillMiddle,
        MaxLines = 12, LineHeight = 1.25f, AllowsTruncation = true,
    };
}
