/*
 * Builds typed objects from loosely typed wire values by recursion. Read chooses a branch by the
 * target type, and the helpers for arrays, lists, maps and records call back into it for their
 * contents. Read itself expects a value that isn't null, so the callers deal with null first:
 * ReadRecord keeps the field's default, while collection items go through ReadItem.
 */
using System.Collections;
using System.Globalization;
using Frolix.Wire;

namespace Frolix.Framework;

/// <summary>
/// Converts wire values into records, lists and maps.
/// Throws a FormatException, InvalidCastException or OverflowException if a value doesn't fit.
/// </summary>
static class WireReader
{
    public static object Read(object value, Type type)
    {
        // Values that already have the target type pass through unconverted. A target of type
        // object therefore receives the wire value itself.
        if (type.IsInstanceOfType(value))
            return CheckFinite(value);
        type = Nullable.GetUnderlyingType(type) ?? type;
        if (type.IsEnum)
            return EnumType.Of(type).Read(value);
        // The check follows the conversion because 1e300 is finite as a double but becomes
        // infinity as a float. A number outside an integer type's range, such as 300 for a byte,
        // throws an OverflowException instead.
        if (type == typeof(string) || type.IsPrimitive)
            return CheckFinite(Convert.ChangeType(value, type, CultureInfo.InvariantCulture));
        // Has to precede the general array branch, which would cast the Base64 text to an array
        // and fail.
        if (type == typeof(byte[]))
            return Convert.FromBase64String((string)value);
        if (type.IsArray)
            return ReadArray((object?[])value, type.GetElementType()!);

        if (type.IsGenericType)
        {
            var typeArguments = type.GetGenericArguments();
            var kind = type.GetGenericTypeDefinition();
            if (kind == typeof(List<>))
                return ReadList((object?[])value, type, typeArguments[0]);
            if (kind == typeof(Dictionary<,>))
                return ReadMap((WireMap)value, type, typeArguments[0], typeArguments[1]);
            if (kind == typeof(KeyValuePair<,>))
            {
                var pair = (WireMap)value;
                var key = ReadItem(pair.GetValueOrDefault("Key"), typeArguments[0]);
                var pairValue = ReadItem(pair.GetValueOrDefault("Value"), typeArguments[1]);
                return Activator.CreateInstance(type, key, pairValue)!;
            }
        }
        return ReadRecord((WireMap)value, type);
    }

    /// <summary>
    /// Whether a list or map gets this value.
    /// Nulls of reference types are left out, because the code that uses the collection doesn't expect them.
    /// </summary>
    static bool IsEntry(object? value, Type type) => value != null || type.IsValueType;

    /// <summary>
    /// Null is accepted for reference types and nullable structs only. A null for a plain int
    /// throws, since turning it into 0 would hide the gap.
    /// </summary>
    static object? ReadItem(object? value, Type type)
    {
        if (value != null)
            return Read(value, type);
        if (type.IsValueType && Nullable.GetUnderlyingType(type) == null)
            throw new FormatException($"A {type.Name} is missing.");
        return null;
    }

    static object CheckFinite(object value)
    {
        var isFinite = value switch
        {
            double number => double.IsFinite(number),
            float number => float.IsFinite(number),
            _ => true,
        };
        if (!isFinite)
            throw new FormatException("The number is not finite.");
        return value;
    }

    /// <summary>
    /// Nulls keep their place here, unlike in ReadList: "a", null, "b" gives three items as a
    /// string array, but two as a list of strings.
    /// </summary>
    static Array ReadArray(object?[] items, Type itemType)
    {
        var array = Array.CreateInstance(itemType, items.Length);
        for (var i = 0; i < items.Length; i++)
            array.SetValue(ReadItem(items[i], itemType), i);
        return array;
    }

    static object ReadList(object?[] items, Type type, Type itemType)
    {
        var list = (IList)Activator.CreateInstance(type, items.Length)!;
        foreach (var item in items)
            if (IsEntry(item, itemType))
                list.Add(ReadItem(item, itemType));
        return list;
    }

    static object ReadMap(WireMap entries, Type type, Type keyType, Type valueType)
    {
        var map = (IDictionary)Activator.CreateInstance(type, entries.Count)!;
        // Names are converted to the key type, so "12" becomes 12 for int keys. If two names give
        // the same key, such as "1" and "01", the later one replaces the earlier.
        foreach (var (name, value) in entries)
            if (IsEntry(value, valueType))
                map[Read(name, keyType)] = ReadItem(value, valueType);
        return map;
    }

    static object ReadRecord(WireMap fields, Type type)
    {
        var members = RecordType.Of(type);
        var record = members.Create();
        foreach (var (name, value) in fields)
        {
            if (value == null || members.Find(name) is not { } member)
                continue;
            try
            {
                member.Field.SetValue(record, Read(value, member.Field.FieldType));
            }
            catch (Exception e) when (e is InvalidCastException or FormatException or OverflowException)
            {
                // Each record level puts its field name in front, so an error in field b of a
                // record in field a reads "a: b: ...". List positions aren't included.
                throw new FormatException($"{name}: {e.Message}", e);
            }
        }
        return record;
    }
}
