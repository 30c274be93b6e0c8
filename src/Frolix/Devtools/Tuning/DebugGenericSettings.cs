using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Devtools.Tuning;

/// <summary>
/// A box over all screens, with numbers that can be changed
/// while the app runs: <c>DebugGenericSettings.Instance.Add("swing", () => swing, v => swing = v, 0, 2, 2)</c>.
/// </summary>
sealed class DebugGenericSettings : Panel
{
    const float BoxWidth = 760;

    readonly Column grid = new() { Anchor = Anchor.FillTop, Gap = Theme.Gap4 };
    readonly PaperPanel go_parent_hide;
    readonly PaperButton btn_hide = new() { Text = "Menu", Height = 72, Width = 170, Anchor = Anchor.BottomRight };

    DebugGenericSettings()
    {
        Margin = new Edges(Theme.Gap4);
        go_parent_hide = new PaperPanel
        {
            Anchor = Anchor.FillRight, Width = BoxWidth, Margin = new Edges(0, 0, 0, 96),
            Active = false,
            Children = [new ScrollView { Children = [grid] }],
        };
        btn_hide.Tapped = () =>
        {
            go_parent_hide.Active = !go_parent_hide.Active;
            btn_hide.Text = go_parent_hide.Active ? "Hide" : "Menu";
        };
        Add(go_parent_hide);
        Add(btn_hide);
    }

    /// <summary>The box of this window. It is created when it is first used, and is closed at the start.</summary>
    public static DebugGenericSettings Instance
    {
        get
        {
            var root = Platform.Current.Scene.Root;
            if (root.Children.OfType<DebugGenericSettings>().FirstOrDefault() is { } existing)
                return existing;
            var settings = new DebugGenericSettings();
            root.Add(settings);
            return settings;
        }
    }

    public DebugUISliderItem Add(string name, Func<float> getter, Action<float> setter, float from, float to, int decimalPlaces)
    {
        var item = new DebugUISliderItem(name, getter, setter, from, to, decimalPlaces);
        grid.Add(item);
        return item;
    }
}
