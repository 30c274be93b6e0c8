using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Tools;

sealed partial class WheelComponent
{
    /// <summary>The height of a row without and with its slider.</summary>
    const float RowHeight = 151, PortionRowHeight = 192;

    const string NewPageKey = "Wheel_default_new";
    static readonly string[] DefaultKeys = ["Wheel_default_1", "Wheel_default_2"];

    readonly List<WheelComponent_Entry> l_entries = [];

    /// <summary>The two default pages. <see cref="json_default_new"/> is the template for new pages.</summary>
    readonly List<WheelData> json_default = [];
    WheelData json_default_new = new();

    /// <summary>The pages as they were when the screen was opened.</summary>
    List<WheelData> json_cache = [];

    bool b_changed, b_showPortion;

    /// <summary>The last tap that has removed an entry.</summary>
    RepeatedTap removingTap = new();

    /// <summary>All pages.</summary>
    public List<WheelData> data { get; private set; } = [];

    /// <summary>The index of the page that is shown.</summary>
    public int index { get; private set; }

    public WheelData wheel => data[index];

    void LoadPages()
    {
        json_default.Clear();
        json_default.AddRange(DefaultKeys.Select(key => Json.Read<WheelData>(user.loc(key))!));
        json_default_new = Json.Read<WheelData>(user.loc(NewPageKey))!;
        data = user.data.ReadStored<List<WheelData>>("wheel", AreUsable) ?? ObjectCopier.Clone(json_default)!;
        foreach (var (i, page) in data.Index())
            TranslateDefaultTexts(page, DefaultKeys.ElementAtOrDefault(i) ?? NewPageKey);
        json_cache = ObjectCopier.Clone(data)!;

        static bool AreUsable(List<WheelData> pages) => pages.Count > 0 && pages.TrueForAll(p => p is { IsUsable: true });
    }

    /// <summary>Translates a page that was saved in another language, unless players have edited its texts.</summary>
    static void TranslateDefaultTexts(WheelData page, string key)
    {
        if (!user.texts.FindAllVersions(key).Any(text => page.HasTextsOf(Json.Read<WheelData>(text)!)))
            return;
        var translated = Json.Read<WheelData>(user.loc(key))!;
        page.name = translated.name;
        foreach (var (entry, translatedEntry) in page.l_entries.Zip(translated.l_entries))
            entry.name = translatedEntry.name;
    }

    /// <summary>Shows a page.</summary>
    public void SetIndex(int i)
    {
        index = i;
        grid_entries.Clear();
        l_entries.Clear();

        input_name.Text = wheel.name ?? "";
        input_name.Suggestion = json_default_new.name ?? "";
        foreach (var entry in wheel.l_entries)
            AddRow(entry);
        UpdateSlices(rebind: true);
        UpdatePageButtons();
    }

    WheelComponent_Entry AddRow(WheelDataEntry entry)
    {
        var row = new WheelComponent_Entry();
        var isSuggested = entry.name == user.loc("Wheel_item_new")
            || json_default_new.l_entries.Exists(e => e.name == entry.name);
        row.Init(entry.name, isSuggested, slideValue(entry.weight), b_showPortion);
        l_entries.Add(row);
        grid_entries.Add(row);
        return row;
    }

    /// <summary>
    /// Calculates the slices from the weights.
    /// After entries were added or removed, each row must also be connected to its new index.
    /// </summary>
    void UpdateSlices(bool rebind)
    {
        var entries = wheel.l_entries;
        var pizza = stand.Face;
        pizza.Redraw();
        pizza.l_slices.Clear();
        pizza.l_index_entries.Clear();

        var sum = entries.Sum(e => e.weight);
        float from = 0;
        for (var j = 0; j < entries.Count; j++)
        {
            var colour = j % colors_main.Length;
            // The last slice is beside the first one, so it needs another colour.
            if (colour == 0 && j == entries.Count - 1)
                colour = 1;
            var fraction = entries[j].weight / sum;
            pizza.l_slices.Add(new UIPizza.Slice { from = from, to = from + fraction, color = colors_main[colour] });
            pizza.l_index_entries.Add(
                new WheelMarker(j + 1, entries[j].name, from + fraction / 2, fraction, colors_main[colour], colors_sub[colour]));
            l_entries[j].SetColours(j + 1, colors_main[colour], colors_sub[colour], fraction);
            from += fraction;
            if (rebind)
                BindRow(j);
        }
    }

    void BindRow(int j) => l_entries[j].InitCallbacks(
        text => UpdateSliceName(j, text),
        wheel.l_entries.Count > 1 ? () => RemoveSlice(j) : null,
        value => UpdateSliceWeight(j, value),
        () => scroll.ScrollTo(l_entries[j]));

    /// <summary>Converts the slider's position, from 0 to 1, to an entry's weight, from 1/64 to 16.</summary>
    public static float weightValue(float slider) => MathF.Pow(.125f + 3.875f * slider, 2);

    public static float slideValue(float weight) => (MathF.Sqrt(weight) - .125f) / 3.875f;

    void ChangePageName(string text)
    {
        wheel.name = text;
        HandleEdit();
    }

    void UpdateSliceName(int i, string text)
    {
        if (wheel.l_entries[i].name == text)
            return;
        wheel.l_entries[i].name = text;
        UpdateSlices(rebind: false);
        HandleEdit();
    }

    void UpdateSliceWeight(int i, float value)
    {
        wheel.l_entries[i].weight = weightValue(value);
        UpdateSlices(rebind: false);
        SaveWheel();
    }

    void RemoveSlice(int i)
    {
        // After a removal, another entry moves to the same place.
        if (removingTap.IsRepeated)
        {
            Motion.Shake(l_entries[i]);
            return;
        }
        removingTap.Remember();

        wheel.l_entries.RemoveAt(i);
        l_entries[i].Destroy();
        l_entries.RemoveAt(i);
        UpdateSlices(rebind: true);
        HandleEdit();
    }

    void AddSlice()
    {
        var entry = new WheelDataEntry { name = user.loc("Wheel_item_new") };
        wheel.l_entries.Add(entry);
        var row = AddRow(entry);
        UpdateSlices(rebind: true);
        HandleEdit();
        new Sequence(row, unscaled: true).Wait(.1).Call(row.Select);
    }

    void HandleEdit()
    {
        b_changed = true;
        UpdatePageButtons();
        SaveWheel();
    }

    public void ShowPortion(bool b)
    {
        b_showPortion = b;
        grid_entries.CellSize = new Vector2(0, b ? PortionRowHeight : RowHeight);
        lbl_portion.Active = b;
        btn_show_portion.Icon = b ? "check" : "chances";
        btn_show_portion.Key = b ? "finish" : "Wheel_btn_portion";
        foreach (var row in l_entries)
            row.ShowPortion(b);
    }

    // ---- pages

    void NextPage()
    {
        if (index == data.Count - 1)
            data.Add(ObjectCopier.Clone(json_default_new)!);
        ShowPage(index + 1);
    }

    void LastPage()
    {
        if (index > 0)
            ShowPage(index - 1);
    }

    void ShowPage(int page)
    {
        SetIndex(page);
        var defaultPage = index < json_default.Count ? json_default[index] : json_default_new;
        b_changed = !wheel.HasTextsOf(defaultPage);
        UpdatePageButtons();
        scroll.ScrollTo(Vector2.Zero, animated: false);
    }

    void UpdatePageButtons()
    {
        var isLast = index == data.Count - 1;
        btn_next_page.Visible = !isLast;
        btn_last_page.Visible = index > 0;
        btn_add_page.Active = isLast && (b_changed || index == 1);
    }

    // ---- storage

    /// <summary>Called after every edit, because players may close the window at any time.</summary>
    void SaveWheel() => user.data.wheel = Json.Write(data);

    /// <summary>Sends the pages whose texts have changed since the screen was opened. The response is only logged.</summary>
    async void PostWheel()
    {
        var changed = data.Where((page, k) => !page.HasTextsOf(json_cache.ElementAtOrDefault(k) ?? json_default_new)).ToList();
        if (changed.Count == 0)
            return;
        var response = await Web.Post($"{Servers.App}/frolix_app.php",
        [
            new("command", "custom_wheel"),
            new("uid", user.data.UID),
            new("details", Json.Write(changed)),
        ]);
        Log.Info($"wheels: {response.Error ?? response.Text}");
    }
}
