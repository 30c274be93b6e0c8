using System.Buffers;
using System.Globalization;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Frolix.Wire;

/// <summary>Converts JSON text to wire values, which can be sent, and back.</summary>
public static class WireJson
{
    static readonly JsonWriterOptions WriterOptions = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    /// <exception cref="JsonException">The text isn't valid JSON.</exception>
    public static object? Parse(string json)
    {
        using var document = JsonDocument.Parse(json);
        try
        {
            return Read(document.RootElement);
        }
        catch (InvalidOperationException e)
        {
            // Half a surrogate pair causes an error only when its text is read.
            throw new JsonException(e.Message, e);
        }
    }

    /// <summary>Writes a byte array as Base64.</summary>
    /// <param name="keepsDecimalPoint">
    /// Whether a double without a fraction is written as 1.0, so that it is read back as a double.
    /// </param>
    public static string Write(object? value, bool keepsDecimalPoint = false)
    {
        var buffer = new ArrayBufferWriter<byte>();
        using (var writer = new Utf8JsonWriter(buffer, WriterOptions))
            Write(writer, value, keepsDecimalPoint);
        return Encoding.UTF8.GetString(buffer.WrittenSpan);
    }

    static object? Read(JsonElement element)
    {
        switch (element.ValueKind)
        {
            case JsonValueKind.Object:
                var map = new WireMap();
                foreach (var property in element.EnumerateObject())
                    map[property.Name] = Read(property.Value);
                return map;
            case JsonValueKind.Array:
                return element.EnumerateArray().Select(Read).ToArray();
            case JsonValueKind.String:
                return element.GetString();
            case JsonValueKind.Number:
                return element.TryGetInt64(out var whole) ? (object)whole : element.GetDouble();
            case JsonValueKind.True:
                return true;
            case JsonValueKind.False:
                return false;
            default:
                return null;
        }
    }

    static void Write(Utf8JsonWriter writer, object? value, bool keepsDecimalPoint)
    {
        switch (value)
        {
            case null: writer.WriteNullValue(); break;
            case string text: writer.WriteStringValue(text); break;
            case bool flag: writer.WriteBooleanValue(flag); break;
            case int number: writer.WriteNumberValue(number); break;
            case long number: writer.WriteNumberValue(number); break;
            case double number when Math.Abs(number) < 1L << 53 && Math.Truncate(number) == number:
                if (keepsDecimalPoint)
                    writer.WriteRawValue(((long)number).ToString(CultureInfo.InvariantCulture) + ".0");
                else
                    writer.WriteNumberValue((long)number);
                break;
            case double number: writer.WriteNumberValue(number); break;
            case byte[] bytes: writer.WriteBase64StringValue(bytes); break;
            case WireMap map:
                writer.WriteStartObject();
                foreach (var (name, field) in map)
                {
                    writer.WritePropertyName(name);
                    Write(writer, field, keepsDecimalPoint);
                }
                writer.WriteEndObject();
                break;
            case object?[] list:
                writer.WriteStartArray();
                foreach (var item in list)
                    Write(writer, item, keepsDecimalPoint);
                writer.WriteEndArray();
                break;
            default: throw new ArgumentException($"{value.GetType()} is no wire value");
        }
    }
}
