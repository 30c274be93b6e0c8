/*
 * Checks the shared helpers: deep copying, version and time conversion, video links, rounding and
 * rotation, collections, barcodes, image cropping, scrolling and transforms. Most tests are pure
 * calls that compare a result with a literal. The barcode and picture tests read the finished
 * pixels back through a bitmap, and the last two tests place objects on an EmptyStage of their
 * own, which is disposed with the test. No state is shared between the tests, so each can be
 * changed alone.
 */
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;
using ZXing;

namespace Frolix.Tests.Framework;

public class HelpersTests
{
    /// <summary>
    /// Contains the shapes that are hard to copy: a reference to itself, two fields that can share
    /// one list, a dictionary with its own comparer, and an array.
    /// </summary>
    sealed class Node
    {
        public int id;
        public Node? next;
        public List<int>? first, second;
        public Dictionary<string, Node> map = new(StringComparer.OrdinalIgnoreCase);
        public Node[] array = [];
    }

    [Fact]
    public void A_clone_shares_nothing_and_keeps_the_shape()
    {
        var list = new List<int> { 1, 2 };
        var node = new Node { id = 5, first = list, second = list };
        node.next = node;
        node.map["A"] = new Node { id = 6 };
        // The lookup with "a" finds the node stored as "A", so the array and the map refer to the
        // same object.
        node.array = [node, node.map["a"]];

        var copy = ObjectCopier.Clone(node);
        // The source is changed only after copying. A copy that still shared the list or the inner
        // node would show 3 or 7 below.
        list.Add(3);
        node.map["A"].id = 7;

        // The node's reference to itself must become a reference to the copy, not to the source
        // and not to a second copy.
        Assert.Equal((5, copy), (copy.id, copy.next));
        Assert.Same(copy.first, copy.second);
        Assert.Equal([1, 2], copy.first!);
        // A lower-case key works only if the copied dictionary kept its comparer that ignores
        // case.
        Assert.Equal(6, copy.map["a"].id);
        Assert.Equal([copy, copy.map["A"]], copy.array);
        Assert.Null(ObjectCopier.Clone<Node>(null));
        // The type argument alone decides this: a delegate type is refused even for null, whereas
        // a null Node simply gives null.
        Assert.Throws<ArgumentException>(() => ObjectCopier.Clone<Action>(null));
    }

    [Fact]
    public void Versions_compare_part_by_part()
    {
        // Reversing first matters because OrderBy is stable: two versions with equal values would
        // stay reversed and fail the test. Comparing as text would also fail, as "1.10" sorts
        // before "1.9.9".
        string[] rising = ["0.9", "1.2.3", "1.9.9", "1.10", "1.10.1b", "2"];
        Assert.Equal(rising, rising.Reverse().OrderBy(JUtils.GetVersionVal));
        // The parts add up as 1 * 10000 + 2 * 10 + 3 * 0.01.
        Assert.Equal(10020.03f, JUtils.GetVersionVal("1.2.3"));
        Assert.Equal(0, JUtils.GetVersionVal("x.y"));
    }

    [Fact]
    public void Times_are_written_for_people()
    {
        // The hour is dropped here, while the next format counts hours past a full day: 26 stays
        // 26 and doesn't become 2.
        Assert.Equal("01:05", JUtils.TimeSpanToMinString(new TimeSpan(1, 1, 5)));
        Assert.Equal("26:05", JUtils.TimeSpanToHourMinString(new TimeSpan(26, 5, 0)));
        // Rounding has to happen before the split into minutes and seconds; otherwise this would
        // read "00:60".
        Assert.Equal("01:00", JUtils.SecondsToString(59.9996f));
        var time = new DateTime(2026, 5, 4, 3, 2, 1, DateTimeKind.Utc);
        // Local time goes in and UTC comes out. DateTime equality ignores the kind and compares
        // only the clock values, so a result in local time would fail wherever the local zone
        // differs from UTC.
        Assert.Equal(time, JUtils.UnixTimeStampToDateTime(JUtils.DateTimeToUnixTimestamp(time.ToLocalTime())));
    }

    /// <summary>
    /// An id has eleven characters. The fourth link has only ten after the slash, so nothing is
    /// found and the out value is null.
    /// </summary>
    [Theory]
    [InlineData("https://www.youtube.com/watch?app=desktop&v=abc_DEF-123&t=30", "abc_DEF-123")]
    [InlineData("https://youtu.be/abc_DEF-123?t=30", "abc_DEF-123")]
    [InlineData("https://www.youtube.com/embed/abc_DEF-123", "abc_DEF-123")]
    [InlineData("https://youtu.be/abc_DEF-12", null)]
    [InlineData(" ", null)]
    public void A_video_id_is_found_in_its_links(string link, string? id)
    {
        Assert.Equal(id != null, JUtils.TryParseVideoId(link, out var found));
        Assert.Equal(id, found);
    }

    [Fact]
    public void Numbers_round_away_from_zero_and_wrap_with_the_divisor()
    {
        // The default rounding of .NET goes to the even neighbour and would give 2 and -2.
        Assert.Equal((3, -3), (JUtils.RoundToInt(2.5f), JUtils.RoundToInt(-2.5f)));
        // The % operator would give -10, as it takes the sign of the dividend.
        Assert.Equal(350, JUtils.nfmod(-10, 360));
        // The first point is the centre: (2, 1) lies at offset (1, 0) from it, a quarter turn
        // makes that (0, 1), and the result is (1, 2).
        var turned = JUtils.RotatePoint(new(1, 1), new(2, 1), 90);
        Assert.Equal(1, turned.X, 5);
        Assert.Equal(2, turned.Y, 5);
    }

    [Fact]
    public void Collection_helpers_handle_duplicate_keys_and_empty_lists()
    {
        (int Key, string Text)[] items = [(1, "a"), (2, "b"), (1, "c")];
        // With a duplicate key, the first item wins here and the last one wins in
        // ListToDictionary.
        Assert.Equal("a", JUtils.ListToNonStringDictionary(items, i => i.Key)[1].Text);
        Assert.Equal("c", JUtils.ListToDictionary(items, i => $"{i.Key}")["1"].Text);
        Assert.True(ListContains.ContainsAll([1], []));
        Assert.False(ListContains.ContainsAll([1, 2], [2, 3]));
        // An empty set of characters matches even an empty text, but a character that is asked for
        // must be present.
        Assert.Equal(
            (true, false, true),
            (TextContains.Contains("", []), TextContains.Contains("", ['a']), TextContains.Contains("cab", ['a'])));
        Assert.Equal("1.50, 2.00", ArrayUtil.ToString([1.5f, 2], ":F2"));
    }

    [Fact]
    public void A_room_code_can_be_scanned()
    {
        const string link = "https://example.org/join?room=A1B2C3&game=wolf&name=%E9%98%BF%E6%98%8E";
        using var image = JUtils.GenerateBarcode(link);
        using var bitmap = SKBitmap.FromImage(image);
        Assert.Equal((1024, 1024), (bitmap.Width, bitmap.Height));
        var source = new RGBLuminanceSource(bitmap.Bytes, bitmap.Width, bitmap.Height, RGBLuminanceSource.BitmapFormat.BGRA32);
        Assert.Equal(link, new BarcodeReaderGeneric().Decode(source).Text);

        // If the code is upright, only the lower right corner has no large square.
        Assert.Equal(
            [true, true, true, false],
            new[] { (0, 0), (1, 0), (0, 1), (1, 1) }.Select(c => HasFinder(bitmap, c.Item1, c.Item2)));
    }

    /// <summary>Whether the outermost seven modules of the corner are black.</summary>
    static bool HasFinder(SKBitmap code, int right, int bottom)
    {
        // Walks down the diagonal from the upper left: the first black pixel ends the margin, and
        // the black run after it is as long as one module, because the square's outer ring is one
        // module thick.
        var first = Enumerable.Range(0, 1024).First(i => code.GetPixel(i, i) == SKColors.Black);
        var side = Enumerable.Range(first, 1024).First(i => code.GetPixel(i, i) != SKColors.Black) - first;
        // Assumes equal margins on all sides. With first = 40 and side = 10, the right square
        // covers x from 914 to 983, and 983 is 1023 - 40.
        var x = right == 0 ? first : 1023 - first - 7 * side + 1;
        var y = bottom == 0 ? first : 1023 - first;
        return Enumerable.Range(x, 7 * side).All(i => code.GetPixel(i, y) == SKColors.Black);
    }

    /// <summary>
    /// The square cut from a 200 by 100 picture is centred at 100. An offset of .25 moves it by a
    /// quarter of the longer side, 50 pixels: to the right in a wide picture, but towards the top
    /// in a tall one.
    /// </summary>
    [Theory]
    [InlineData(200, 100, 0f, 100)]
    [InlineData(200, 100, .25f, 150)]
    [InlineData(100, 200, .25f, 50)]
    public void A_picture_is_cut_to_its_middle(int width, int height, float offset, int middle)
    {
        // The colour of each pixel is its position along the longer side.
        using var source = new SKBitmap(width, height);
        for (var y = 0; y < height; y++)
            for (var x = 0; x < width; x++)
                source.SetPixel(x, y, new SKColor((byte)(width > height ? x : y), 0, 0));

        using var image = JUtils.ResampleAndCrop(source, 50, 50, offset, offset);
        using var cut = SKBitmap.FromImage(image);
        Assert.Equal((50, 50), (cut.Width, cut.Height));
        // Two source pixels shrink into one, so the colour may be slightly off the exact middle.
        Assert.InRange(cut.GetPixel(25, 25).Red, middle - 2, middle + 2);
    }

    [Fact]
    public void A_panel_scrolls_its_content_and_returns_to_the_start()
    {
        using var stage = new EmptyStage();
        var panel = stage.Show(new Panel { Anchor = Anchor.Centre, Y = 100, Width = 400, Height = 300, Clips = true });
        JUtils.ScrollTo(panel, new(0, 300), immediate: true);
        // The clip offset is the opposite of the scroll distance, so the visible window stays in
        // place while the panel moves from 100 to 400.
        Assert.Equal((new Vector2(0, 400), new Vector2(0, -300)), (panel.Position, panel.ClipOffset));
        JUtils.ScrollTo(panel, new(0, 120), immediate: false);
        // The reset comes while the animated scroll is still pending, so it must remove the spring
        // as well as restore the position.
        JUtils.ResetScroll(panel);
        Assert.Equal((new Vector2(0, 100), Vector2.Zero), (panel.Position, panel.ClipOffset));
        Assert.Null(panel.Get<PanelSpring>());
    }

    [Fact]
    public void An_object_can_move_to_the_screen_position_of_another_one()
    {
        using var stage = new EmptyStage();
        var target = new SceneObject { Position = new(50, 0), Rotation = 30 };
        var child = new SceneObject { Position = new(7, 7), Zoom = 5 };
        var home = new SceneObject { Position = new(-200, 10), Zoom = 2, Rotation = 90, Children = [child] };
        stage.Show(new SceneObject { Position = new(100, 40), Zoom = 3, Children = [target] });
        stage.Show(home);

        // The target's world position is (100, 40) + 3 * (50, 0) = (250, 40). The child keeps its
        // parent, so its local values must cancel that parent: 30 - 90 = -60 degrees and a zoom of
        // 3 / 2 = 1.5. Its earlier position and zoom don't count.
        JUtils.ResetLocalTransform(target, child, true, true);
        Assert.Same(home, child.Parent);
        Assert.True(Vector2.Distance(new(250, 40), child.WorldPosition) < .01f, $"{child.WorldPosition}");
        Assert.Equal((-60, 1.5f), (child.Rotation, child.Zoom));
    }
}
