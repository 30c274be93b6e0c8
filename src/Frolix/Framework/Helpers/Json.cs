using System.Text.Json;
using Frolix.Wire;

namespace Frolix.Framework;

/// <summary>
/// Records as JSON text and as wire values. A record is a class or struct whose public fields are its data, in their order;
/// properties are never written. What a new record holds in a field is that field's default. Reading fills a new record:
/// fields that the data doesn't name, or names as null, keep their defaults, and names that no field has are ignored.
/// </summary>
public static class Json
{
    /// <summary>
    /// The plain form, for everything that is kept on this device or read by hand: every field, nulls and defaults included.
    /// </summary>
    public static string Write(object? value) => Write(value, ContractResolver.Plain);

    /// <summary>The text of the members that the rule picks.</summary>
    public static string Write(object? value, ContractResolver rule) =>
        WireJson.Write(WireWriter.Write(value, rule), keepsDecimalPoint: true);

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
}
