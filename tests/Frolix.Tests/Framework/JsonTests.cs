/*
 * Checks how records become JSON text or compact wire values and how both are read back. Record
 * supplies the cases: inherited fields, enums written by name or by number, nested records, and
 * initial values that aren't zero. Plain JSON writes each field, while the wire form leaves out
 * what a new record already has, so reading depends on the same initial values. Malformed input
 * has to end in a JsonException or, through TryRead, in false.
 */
using System.Text.Json;
using Frolix.Framework;
using Frolix.Wire;

namespace Frolix.Tests.Framework;

public class JsonTests
{
    /// <summary>
    /// The attribute makes the names appear in the output; Outcome lacks it and is written as a
    /// number.
    /// </summary>
    [WrittenByName]
    public enum Job { wolf, oracle, none = 17 }

    public enum Outcome { Score, Skip }

    public class Base
    {
        public string? uid;
    }

    /// <summary>
    /// The initial values are part of the format: changing one changes what compact data leaves out
    /// and what a missing field means when read. Derived is a property and isn't written.
    /// </summary>
    public sealed class Record : Base
    {
        public Job job;
        public Job reveal = Job.none;
        public Outcome outcome;
        public int time = -1;
        public double start;
        public float weight = 1;
        public string? target;
        public List<Job> jobs = [];
        public List<int>? pids;
        public Dictionary<int, List<string>> topics = [];
        public Record? next;
        public long Derived => time * 2L;
    }

    [Fact]
    public void Plain_JSON_contains_every_field()
    {
        Assert.Equal(
            """{"uid":null,"job":"wolf","reveal":"none","outcome":0,"time":-1,"start":0.0,"weight":1.0,"target":null,"jobs":[],"pids":null,"topics":{},"next":null}""",
            Json.Write(new Record()));
        Assert.Equal("""[{"Key":"阿明","Value":0.1}]""", Json.Write(new[] { KeyValuePair.Create("阿明", 0.1f) }));
    }

    [Fact]
    public void Compact_data_contains_only_values_that_differ_from_a_new_record()
    {
        // An empty list counts as equal to the initial null, so nothing is left to write.
        Assert.Empty((WireMap)Json.ToWire(new Record { pids = [] })!);
        // Zero is written for time because a new record has -1, and the empty target is written
        // because it differs from null. An empty list inside topics stays, as its key carries
        // information.
        var record = new Record
        {
            job = Job.oracle, time = 0, target = "", outcome = Outcome.Skip, jobs = [Job.wolf],
            topics = { [3] = [] }, start = 1.5, next = new Record { uid = "a" },
        };
        Assert.Equal(
            """{"job":"oracle","outcome":1,"time":0,"start":1.5,"target":"","jobs":["wolf"],"topics":{"3":[]},"next":{"uid":"a"}}""",
            WireJson.Write(Json.ToWire(record)));
        // This resolver has a different rule: the zero count is dropped, but the empty list is
        // kept.
        Assert.Equal("""{"target":"","jobs":[]}""", Json.Write(new Small { target = "" }, ContractResolver.Small));
    }

    public sealed class Small
    {
        public string? target;
        public List<int> jobs = [];
        public int count;
    }

    [Fact]
    public void A_record_can_be_read_from_JSON_and_from_wire_values()
    {
        var record = new Record
        {
            uid = "u", job = Job.oracle, time = 7, weight = 0.1f,
            jobs = [Job.none, Job.wolf], pids = [1, 2], topics = { [-4] = ["x", "y"] },
            next = new Record { reveal = Job.wolf },
        };
        // Record has no equality by value, so the copies are compared through their full JSON.
        foreach (var copy in new[] { Json.FromWire<Record>(Json.ToWire(record))!, Json.Read<Record>(Json.Write(record))! })
            Assert.Equal(Json.Write(record), Json.Write(copy));
    }

    [Fact]
    public void Enum_numbers_nulls_and_unknown_fields_are_accepted()
    {
        // Null leaves jobs as the empty list of a new record. Null inside a list of strings, or as
        // a dictionary value, is skipped, so only topic 1 with "x" remains.
        var read = Json.Read<Record>("""{"job":1,"reveal":"oracle","time":5.0,"start":3,"jobs":null,"unknown":{"a":1},"pids":[2.0],"topics":{"1":["x",null],"2":null}}""")!;
        Assert.Equal((Job.oracle, Job.oracle, 5, 3d), (read.job, read.reveal, read.time, read.start));
        Assert.Empty(read.jobs);
        Assert.Equal([2], read.pids!);
        Assert.Equal(["x"], Assert.Single(read.topics).Value);
    }

    /// <summary>
    /// A null among integers can't be skipped like one among strings, and 5000000000 exceeds the
    /// int range. The last two cases contain half of a surrogate pair, which is refused even in the
    /// name of an unknown field.
    /// </summary>
    [Theory]
    [InlineData("""{"job":"no_such_job"}""")]
    [InlineData("""{"job":99}""")]
    [InlineData("""{"jobs":"wolf"}""")]
    [InlineData("""{"time":5000000000}""")]
    [InlineData("""{"start":"NaN"}""")]
    [InlineData("""{"pids":[null]}""")]
    [InlineData("""{"next":[1]}""")]
    [InlineData("[]")]
    [InlineData("fire_rules")]
    [InlineData("""{"target":"\ud83d"}""")]
    [InlineData("""{"\ud83d":1}""")]
    public void Invalid_data_always_throws_a_JsonException(string text)
    {
        Assert.ThrowsAny<JsonException>(() => Json.Read<Record>(text));
        Assert.False(Json.TryRead(text, out Record? _));
    }
}
