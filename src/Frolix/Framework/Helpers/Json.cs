using System.Buffers;
using System.Globalization;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;
using Frolix.Server.Wire;

namespace Frolix.Framework;

/// <summary>
/// Records as JSON text and as wire values. A record is a class or struct whose public fields are its data, in their order;
/// properties are never written. What a new record holds in a field is that field's default. Reading fills a new record:
/// fields that the data doesn't name, or names as null, keep their defaults, and names that no field has are ignored.
/// </summary>
public static class Json
{
    static readonly JsonWriterOptions Readable = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    /// <summary>The plain form, for everything that is kept on this device or read by hand: every field, nulls and defaults included.</summary>
    public static string Write(object? value) => Write(value, ContractResolver.Plain);

    /// <summary>The text of the members that the rule picks.</summary>
    public static string Write(object? value, ContractResolver rule) => Text(WireWriter.Write(value, rule));

    /// <summary>The compact form that travels in rooms, ready for the socket: without nulls, defaults and empty collections.</summary>
    public static object? ToWire(object? value) => WireWriter.Write(value, ContractResolver.Compact);

    /// <exception cref="JsonException">The text is no JSON, or doesn't fit the type.</exception>
    public static T? Read<T>(string text) => FromWire<T>(WireJson.Parse(text));

    /// <summary>Reads stored text that may be absent or damaged.</summary>
    public static bool TryRead<T>(string text, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out T? value)
    {
        value = default;
        if (text.Length == 0)
            return false;
        try
        {
            value = Read<T>(text);
        }
        catch (JsonException)
        {
        }
        return value != null;
    }

    /// <exception cref="JsonException">The value doesn't fit the type.</exception>
    public static T? FromWire<T>(object? value)
    {
        try
        {
            return value == null ? default : (T)WireReader.Read(value, typeof(T));
        }
        catch (Exception e) when (e is InvalidCastException or FormatException or OverflowException)
        {
            throw new JsonException($"The data is no {typeof(T).Name}: {e.Message}", e);
        }
    }

    static string Text(object? value)
    {
        var buffer = new ArrayBufferWriter<byte>();
        using (var writer = new Utf8JsonWriter(buffer, Readable))
            Write(writer, value);
        return Encoding.UTF8.GetString(buffer.WrittenSpan);
    }

    static void Write(Utf8JsonWriter writer, object? value)
    {
        switch (value)
        {
            case null: writer.WriteNullValue(); break;
            case string text: writer.WriteStringValue(text); break;
            case bool flag: writer.WriteBooleanValue(flag); break;
            case long number: writer.WriteNumberValue(number); break;
            // A number with a fraction keeps its point, so that it is read back as one by everybody.
            case double number when Math.Truncate(number) == number && Math.Abs(number) < 1e15:
                writer.WriteRawValue(number.ToString("0.0", CultureInfo.InvariantCulture));
                break;
            case double number: writer.WriteNumberValue(number); break;
            case byte[] bytes: writer.WriteBase64StringValue(bytes); break;
            case WireMap map:
                writer.WriteStartObject();
                foreach (var (name, field) in map)
                {
                    writer.WritePropertyName(name);
                    Write(writer, field);
                }
                writer.WriteEndObject();
                break;
            case object?[] list:
                writer.WriteStartArray();
                foreach (var item in list)
                    Write(writer, item);
                writer.WriteEndArray();
                break;
        }
    }
}
