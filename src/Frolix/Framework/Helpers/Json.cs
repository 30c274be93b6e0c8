using System.Text.Json;
using Frolix.Wire;

namespace Frolix.Framework;

/// <summary>
/// Converts records to JSON and to wire values, and back.
/// A record is a class or struct whose public fields are written in their order.
/// Properties are never written. A field's default is its value in a new record. Reading fills a new record:
/// fields that are missing or null in the data keep their defaults, and unknown names are ignored.
/// </summary>
public static class Json
{
    /// <summary>
    /// Writes every field, including nulls and defaults. For data that is saved on this device or read by people.
    /// </summary>
    public static string Write(object? value) => Write(value, ContractResolver.Plain);

    /// <summary>Writes the members that the rule chooses.</summary>
    public static string Write(object? value, ContractResolver rule) =>
        WireJson.Write(WireWriter.Write(value, rule), keepsDecimalPoint: true);

    /// <summary>Converts a record for sending in a room, without nulls, defaults and empty collections.</summary>
    public static object? ToWire(object? value) => WireWriter.Write(value, ContractResolver.Compact);

    /// <exception cref="JsonException">The text isn't valid JSON, or doesn't fit the type.</exception>
    public static T? Read<T>(string text) => FromWire<T>(WireJson.Parse(text));

    /// <summary>Reads saved text. False if the text is empty or damaged.</summary>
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
}
