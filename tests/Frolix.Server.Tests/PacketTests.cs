/*
 * Checks how Packet turns events into frames and back, and how WireJson writes and reads the same
 * kinds of values. Some tests make a round trip, while others start from or compare with fixed hex
 * digits, so that a mistake shared by encoder and decoder is noticed too. Decoded data is often
 * compared as JSON, which covers nested lists and maps at once. Frames that are refused must end
 * in InvalidDataException.
 */
using Frolix.Wire;

namespace Frolix.Server.Tests;

public class PacketTests
{
    [Theory]
    [InlineData(3)]
    [InlineData(4)]
    public void An_event_is_the_same_after_encoding_and_decoding(int version)
    {
        // "z" stands before "a", so sorted keys would be noticed. -70000 needs more than 16 bits,
        // and (1L << 53) - 1 more than 32.
        var record = new WireMap
        {
            ["z"] = "狼人 🐺", ["a"] = null, ["yes"] = true, ["whole"] = (1L << 53) - 1, ["negative"] = -70000L,
            ["part"] = 0.25, ["bytes"] = new byte[] { 0, 255 }, ["list"] = new object?[] { 1L, new WireMap() },
        };

        var packet = Packet.Decode(Packet.Event("upload_status", ["12345", record], 300).ToFrame(version), version);
        Assert.Equal((PacketType.Event, 300L, "/"), (packet.Type, packet.Id, packet.NameSpace));
        var data = Assert.IsType<object?[]>(packet.Data);
        Assert.Equal(["upload_status", "12345"], data[..2]);
        var received = Assert.IsType<WireMap>(data[2]);
        Assert.Equal(record.Keys, received.Keys);
        Assert.Equal(WireJson.Write(record), WireJson.Write(received));
        // JSON shows bytes as base64 text, so the comparison above can't tell a byte array from a
        // string.
        Assert.IsType<byte[]>(received["bytes"]);
    }

    /// <summary>
    /// 82 starts a map with two entries: "type" with the value 00, and "nsp" with "/". The id and
    /// the data are absent, not null.
    /// </summary>
    [Fact]
    public void Missing_fields_are_left_out() =>
        Assert.Equal("82A474797065" + "00" + "A36E7370A12F", Convert.ToHexString(Packet.Connect().ToFrame(4).Span));

    /// <summary>
    /// The number in the last frame is 2^63, one more than a long can hold, so it is read as a
    /// floating-point number.
    /// </summary>
    [Theory]
    [InlineData("84A26964D40000A46461746192A16105A36E7370A12FA474797065CB4000000000000000", "[\"a\",5]")] // id undefined, keys in another order, a type with a fraction
    [InlineData("84A26F7081C3C2A474797065" + "05A46461746192A161D40000A36E7370A12F", "[\"a\",null]")] // an unknown key, a binary event, an undefined value
    [InlineData("83A47479706502A46461746192A161C703000102" + "03A36E7370A12F", "[\"a\",\"AQID\"]")] // a typed array
    [InlineData("83A47479706502A46461746192A161CF8000000000000000A36E7370A12F", "[\"a\",9.223372036854776E+18]")] // above 2^63
    public void Packets_from_other_encoders_can_be_read(string frame, string data) =>
        Assert.Equal(data, WireJson.Write(Packet.Decode(Convert.FromHexString(frame), 4).Data));

    /// <summary>
    /// DDFFFFFFFF announces 4,294,967,295 items, but no byte follows.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("C0")]
    [InlineData("82A47479706500A36E7370A12F00")] // trailing byte
    [InlineData("82A47479706502A36E7370A12F")] // an event without a name
    [InlineData("83A47479706503A46461746190A36E7370A12F")] // a response without the id of a request
    [InlineData("82A47479706509A36E7370A12F")] // an unknown type
    [InlineData("83A47479706502A464617461DDFFFFFFFF")] // a list longer than the frame
    public void Broken_packets_are_refused(string frame) =>
        Assert.Throws<InvalidDataException>(() => Packet.Decode(Convert.FromHexString(frame), 4));

    [Fact]
    public void Deep_nesting_is_refused_without_a_stack_overflow()
    {
        // Each 91 opens a list with one item. A stack overflow can't be caught in .NET and would
        // end the whole test run, so the decoder has to stop at a limited depth.
        var deep = Convert.FromHexString("83A47479706502A464617461" + string.Concat(Enumerable.Repeat("91", 100_000)) + "C0");
        Assert.Throws<InvalidDataException>(() => Packet.Decode(deep, 4));
    }

    /// <summary>
    /// A record is nested more deeply in a response than in the event that sent it. It must stay readable there.
    /// </summary>
    [Fact]
    public void A_record_that_the_server_passes_on_can_be_read_in_every_response()
    {
        // The packet's map, its data list and 62 records make 64 levels, and a 63rd record is one
        // too many. The response below adds another list around the same 62 records.
        Assert.Throws<InvalidDataException>(() => PassOn(63));
        var response = Packet.Acknowledgement(1, new[] { PassOn(62), "the next record" }).ToFrame(4);
        var received = (object?[])Packet.Decode(response, 4).Data!;
        Assert.Equal("the next record", ((object?[])received[0]!)[1]);

        static object? PassOn(int levels)
        {
            object? deepest = 1L;
            for (; levels > 0; levels--)
                deepest = new WireMap { ["next"] = deepest };
            var sent = Packet.Event("upload_event", [deepest]).ToFrame(4);
            return ((object?[])Packet.Decode(sent, 4, keepsMapsEncoded: true).Data!)[1];
        }
    }

    /// <summary>
    /// 9007199254740993 is 2^53 + 1, which a double would round, and "b" before "a" shows that the
    /// order of keys is kept.
    /// </summary>
    [Theory]
    [InlineData("""{"b":1,"a":[true,null,"x"],"c":{"d":-2.5}}""")]
    [InlineData("""{"2":"二","big":9007199254740993}""")]
    public void Json_is_the_same_after_reading_and_writing(string json) =>
        Assert.Equal(json, WireJson.Write(WireJson.Parse(json)));
}
