using System.Collections;
using System.Collections.Concurrent;
using System.Globalization;
using System.Reflection;
using System.Text.Json.Serialization;

namespace Frolix.Framework;

/// <summary>Says which members of a record are written. This one: all.</summary>
public class ContractResolver
{
    public static readonly ContractResolver Plain = new();
    public static readonly ContractResolver Small = new SkipDefaultContractResolver();
    public static readonly ContractResolver Compact = new SkipEmptyContractResolver();

    public virtual bool Writes(RecordMember member, object? value) => true;
}

/// <summary>Leaves out nulls and what a new record holds anyway.</summary>
public class SkipDefaultContractResolver : ContractResolver
{
    public override bool Writes(RecordMember member, object? value) => value != null && !value.Equals(member.Default);
}

/// <summary>Leaves out lists, arrays and maps that hold nothing as well.</summary>
public sealed class SkipEmptyContractResolver : SkipDefaultContractResolver
{
    public override bool Writes(RecordMember member, object? value) =>
        value is not ICollection { Count: 0 } && base.Writes(member, value);
}

/// <summary>Marks an enumeration whose values are written by name; others are written as numbers.</summary>
[AttributeUsage(AttributeTargets.Enum)]
public sealed class WrittenByNameAttribute : Attribute;

/// <summary>One public field of a record.</summary>
/// <param name="Default">What a new record holds there.</param>
public sealed record RecordMember(string Name, FieldInfo Field, object? Default);

/// <summary>The members of a record type, looked up once.</summary>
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

    /// <summary>Those of the base types first.</summary>
    static IEnumerable<FieldInfo> Fields(Type? type)
    {
        if (type == null)
            return [];
        var own = type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.DeclaredOnly);
        return Fields(type.BaseType).Concat(own.Where(f => !f.IsDefined(typeof(JsonIgnoreAttribute))));
    }
}

/// <summary>The written forms of an enumeration's values, looked up once.</summary>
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

    /// <summary>Takes names and numbers, whichever is written; nothing that the enumeration doesn't hold.</summary>
    public object Read(object value)
    {
        if (value is string name && byName.TryGetValue(name, out var found))
            return found;
        if (byNumber.TryGetValue(Convert.ToInt64(value, CultureInfo.InvariantCulture), out found))
            return found;
        throw new FormatException($"{value} is unknown.");
    }
}
