/*
 * Turns an object graph into plain wire values: null, strings, bools, longs, doubles, byte arrays,
 * object arrays and WireMap. Write calls itself for map keys and values, list items, pair halves
 * and record members, passing the same rule down. The rule is asked only about record members; the
 * shape of everything else follows from its runtime type.
 */
using System.Collections;
using System.Globalization;
using Frolix.Wire;

namespace Frolix.Framework;

/// <summary>Converts records, lists and maps into wire values.</summary>
static class WireWriter
{
    public static object? Write(object? value, ContractResolver rule)
    {
        switch (value)
        {
            // The order of cases matters: strings and bools are also IConvertible, and a byte
            // array is also an ICollection, so they must leave here unchanged.
            case null or string or bool or long or byte[]:
                return value;
            case int number:
                return (long)number;
            case double number:
                return double.IsFinite(number) ? number : null;
            case float number:
                // Converted through text, so that 0.1f becomes 0.1 and not 0.10000000149.
                return float.IsFinite(number)
                    ? double.Parse(number.ToString(CultureInfo.InvariantCulture), CultureInfo.InvariantCulture)
                    : null;
            // Must come before IConvertible, which enums implement too; otherwise EnumType would
            // be bypassed.
            case Enum:
                return EnumType.Of(value.GetType()).Write(value);
            case IConvertible number:
                return number.ToInt64(CultureInfo.InvariantCulture);
            // Must precede ICollection, which IDictionary extends, or a map would become a list of
            // entries.
            case IDictionary entries:
                var map = new WireMap(entries.Count);
                foreach (DictionaryEntry entry in entries)
                {
                    // The key goes through Write first, so an enum key gets its wire form before
                    // it becomes text.
                    var key = Convert.ToString(Write(entry.Key, rule), CultureInfo.InvariantCulture)!;
                    map[key] = Write(entry.Value, rule);
                }
                return map;
            case ICollection items:
                var list = new object?[items.Count];
                var i = 0;
                foreach (var item in items)
                    list[i++] = Write(item, rule);
                return list;
        }

        var type = value.GetType();
        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(KeyValuePair<,>))
        {
            return new WireMap
            {
                ["Key"] = Write(type.GetProperty("Key")!.GetValue(value), rule),
                ["Value"] = Write(type.GetProperty("Value")!.GetValue(value), rule),
            };
        }

        var record = new WireMap();
        foreach (var member in RecordType.Of(type).Members)
        {
            var fieldValue = member.Field.GetValue(value);
            if (rule.Writes(member, fieldValue))
                record[member.Name] = Write(fieldValue, rule);
        }
        return record;
    }
}
