using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Devtools.Tuning;

/// <summary>An example of numbers that can be changed while the app runs. They control how a head swings.</summary>
sealed class TuningBench : Component
{
    readonly Avatar head = new(420);
    float swing = 12, speed = .5f;

    public static StagePanel CreateScreen()
    {
        var bench = new TuningBench();
        var page = new ToolPage(
            "Tuning",
            "Any screen can have such numbers while it is being made. "
            + "Menu opens them; a tap on the upper bar lets the value snap.");
        page.LogPanel.Add(bench.head);
        page.AddButton("Another animal", () =>
            DebugUIPopupList.Open("Which one?", true, [.. AvatarLook.Heads.Take(5).Select(Choice)]));
        page.AddButton("Name it", () => DebugUINamePopup.Open("What is it called?", true, page.Log));
        page.Screen.Add(bench);
        return page.Screen;

        (string, Action) Choice(Animal animal) =>
            (animal.Name, () => bench.head.Look = AvatarLook.Of(animal.Name, "hoodie"));
    }

    protected override void OnStart()
    {
        var settings = DebugGenericSettings.Instance;
        settings.Add("swing", () => swing, value => swing = value, 0, 45, 1)
            .AddSnapEntry(DebugUISliderItem.SnapEntry.LinearSnap("every 5", 5, 0));
        settings.Add("speed", () => speed, value => speed = value, 0, 2, 2);
    }

    protected override void OnStep() => head.Rotation = swing * MathF.Sin((float)Clocks.Time * speed * MathF.Tau);
}
