using System.Collections;
using System.Collections.Concurrent;
using System.Globalization;
using System.Reflection;
using System.Text.Json.Serialization;

namespace Frolix.Framework;

/// <summary>Decides which members of a record are written. This class writes all of them.</summary>
public class ContractResolver
{
    public static readonly ContractResolver Plain = new();
    public static readonly ContractResolver Small = new SkipDefaultContractResolver();
    public static readonly ContractResolver Compact = new SkipEmptyContractResolver();

    public virtual bool Writes(RecordMember member, object? value) => true;
}

/// <summary>Omits nulls and members that have their default value.</summary>
public class SkipDefaultContractResolver : ContractResolver
{
    public override bool Writes(RecordMember member, object? value) => value != null && !value.Equals(member.Default);
}

/// <summary>Omits empty lists, arrays and maps too.</summary>
public sealed class SkipEmptyContractResolver : SkipDefaultContractResolver
{
    public override bool Writes(RecordMember member, object? value) =>
        value is not ICollection { Count: 0 } && base.Writes(member, value);
}

/// <summary>Marks an enumeration whose values are written by name. Other enumerations are written as numbers.</summary>
[AttributeUsage(AttributeTargets.Enum)]
public sealed class WrittenByNameAttribute : Attribute;

/// <summary>A public field of a record.</summary>
/// <param name="Default">The field's value in a new record.</param>
public sealed record RecordMember(string Name, FieldInfo Field, object? Default);

/// <summary>The members of a record type. Cached, because reflection is slow.</summary>
sealed class RecordType
{
    static readonly ConcurrentDictionary<Type, RecordType> KnownTypes = [];

    readonly Type type;
    readonly Dictionary<string, RecordMember> byName;

    RecordType(Type type)
    {
        this.type = type;
        var defaults = type.IsValueType || type.GetConstructor([]) != null ? Activator.CreateInstance(type) : null;
        Members = [.. Fields(type).Select(Member)];
        if (Members.Length == 0)
            throw new NotSupportedException($"{type} is no record: it has no public fields.");
        byName = Members.ToDictionary(m => m.Name);

        RecordMember Member(FieldInfo field)
        {
            var name = field.GetCustomAttribute<JsonPropertyNameAttribute>()?.Name ?? field.Name;
            return new RecordMember(name, field, defaults == null ? null : field.GetValue(defaults));
        }
    }

    public RecordMember[] Members { get; }

    public static RecordType Of(Type type) => KnownTypes.GetOrAdd(type, static t => new RecordType(t));

    public RecordMember? Find(string name) => byName.GetValueOrDefault(name);

    public object Create() => Activator.CreateInstance(type)!;

    /// <summary>The fields, beginning with those of the base types.</summary>
    static IEnumerable<FieldInfo> Fields(Type? type)
    {
        if (type == null)
            return [];
        var own = type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.DeclaredOnly);
        return Fields(type.BaseType).Concat(own.Where(f => !f.IsDefined(typeof(JsonIgnoreAttribute))));
    }
}

/// <summary>The written forms of an enumeration's values. Cached, because reflection is slow.</summary>
sealed class EnumType
{
    static readonly ConcurrentDictionary<Type, EnumType> KnownTypes = [];

    readonly Dictionary<object, object> writtenForms = [];
    readonly Dictionary<string, object> byName = [];
    readonly Dictionary<long, object> byNumber = [];

    EnumType(Type type)
    {
        var isWrittenByName = type.IsDefined(typeof(WrittenByNameAttribute));
        foreach (var value in Enum.GetValues(type))
        {
            var name = value.ToString()!;
            var number = Convert.ToInt64(value);
            byName[name] = value;
            byNumber[number] = value;
            writtenForms[value] = isWrittenByName ? name : number;
        }
    }

    public static EnumType Of(Type type) => KnownTypes.GetOrAdd(type, static t => new EnumType(t));

    public object Write(object value) => writtenForms.TryGetValue(value, out var form) ? form : Convert.ToInt64(value);

    /// <summary>
    /// Finds a value by its name or number, whichever was written.
    /// Throws a FormatException if the enumeration doesn't have it.
    /// </summary>
    public object Read(object value)
    {
        if (value is string name && byName.TryGetValue(name, out var found))
            return found;
        if (byNumber.TryGetValue(Convert.ToInt64(value, CultureInfo.InvariantCulture), out found))
            return found;
        throw new FormatException($"{value} is unknown.");
    }
}
