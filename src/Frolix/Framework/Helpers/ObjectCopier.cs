/*
 * Duplicates an object graph by reflection, in two stages. A Plan, cached per type in a static
 * table, says how that type is handled. Copy then walks the graph recursively and picks the plan
 * by the run-time type of the object at hand. Each call to Clone starts its own table from source
 * objects to their copies, which keeps shared references shared and lets cycles end. A type that
 * no plan can describe stops the copying with an exception.
 */
using System.Collections;
using System.Collections.Concurrent;
using System.Diagnostics.CodeAnalysis;
using System.Reflection;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Makes deep copies of records.
/// The copy shares no objects with the source. An object that the source refers to twice is copied once.
/// </summary>
public static class ObjectCopier
{
    static readonly MethodInfo ShallowCopy = typeof(object).GetMethod("MemberwiseClone", BindingFlags.Instance | BindingFlags.NonPublic)!;
    static readonly ConcurrentDictionary<Type, Plan> Plans = [];
    static readonly Type[] NotCopyable = [typeof(SceneObject), typeof(Component), typeof(Delegate), typeof(IDisposable)];

    /// <exception cref="ArgumentException">
    /// The type can't be copied, for example because it is a widget or an action.
    /// </exception>
    [return: NotNullIfNotNull(nameof(source))]
    public static T? Clone<T>(T? source)
    {
        // Tests the declared type even if the source is null, so a null Action throws too. An
        // interface type or object is refused here as T, yet a field declared that way works,
        // because Copy goes by the run-time type of its content.
        PlanFor(typeof(T));
        return source == null ? source : (T)Copy(source, new Dictionary<object, object>(ReferenceEqualityComparer.Instance));
    }

    static object Copy(object source, Dictionary<object, object> copies)
    {
        var plan = PlanFor(source.GetType());
        if (plan.Kind == Kind.Value)
            return source;
        if (copies.TryGetValue(source, out var existing))
            return existing;

        switch (plan.Kind)
        {
            case Kind.Array:
                var array = (Array)source;
                var clone = (Array)array.Clone();
                // Registered before the items are copied, so that an item that refers back to the
                // array finds this clone instead of recursing without end. The other cases keep
                // the same order.
                copies[source] = clone;
                // The clone already holds the same items, so only references need replacing. Null
                // items stay null.
                if (!plan.HoldsValues)
                {
                    for (var i = 0; i < array.Length; i++)
                        if (array.GetValue(i) is { } item)
                            clone.SetValue(Copy(item, copies), i);
                }
                return clone;
            case Kind.List:
                var list = (IList)Activator.CreateInstance(source.GetType(), ((IList)source).Count)!;
                copies[source] = list;
                foreach (var item in (IList)source)
                    list.Add(item == null ? null : Copy(item, copies));
                return list;
            case Kind.Map:
                var type = source.GetType();
                // The comparer is shared with the source, not copied. Without it, a dictionary
                // that ignores case would stop finding "Key" under "key".
                var comparer = type.GetProperty("Comparer")!.GetValue(source);
                var map = (IDictionary)Activator.CreateInstance(type, comparer)!;
                copies[source] = map;
                foreach (DictionaryEntry entry in (IDictionary)source)
                    map[Copy(entry.Key, copies)] = entry.Value == null ? null : Copy(entry.Value, copies);
                return map;
            default:
                // Runs no constructor and takes over all fields as they are. For a struct the
                // result is a new box, and SetValue below writes into that box.
                var copy = ShallowCopy.Invoke(source, null)!;
                copies[source] = copy;
                foreach (var field in plan.References)
                    if (field.GetValue(source) is { } value)
                        field.SetValue(copy, Copy(value, copies));
                return copy;
        }
    }

    static Plan PlanFor(Type type) => Plans.GetOrAdd(type, static t => new Plan(t));

    enum Kind { Value, Array, List, Map, Record }

    sealed class Plan
    {
        public readonly Kind Kind;
        public readonly bool HoldsValues;
        public readonly FieldInfo[] References = [];

        public Plan(Type type)
        {
            var generic = type.IsGenericType ? type.GetGenericTypeDefinition() : null;
            if (IsValue(type))
            {
                Kind = Kind.Value;
            }
            else if (type.IsArray && type.GetArrayRank() == 1)
            {
                Kind = Kind.Array;
                HoldsValues = IsValue(type.GetElementType()!);
            }
            else if (generic == typeof(List<>))
            {
                Kind = Kind.List;
            }
            else if (generic == typeof(Dictionary<,>))
            {
                Kind = Kind.Map;
            }
            else if (IsRecord(type))
            {
                Kind = Kind.Record;
                References = [.. Fields(type).Where(f => !IsValue(f.FieldType))];
            }
            else
            {
                throw new ArgumentException("The type must be serializable.", "source");
            }
        }

        /// <summary>
        /// A struct counts as a value if all its fields do: one with a float and a string does, one
        /// with a list doesn't. The primitive test has to come first, because the field inside an
        /// int is itself an int, and the recursion wouldn't end.
        /// </summary>
        static bool IsValue(Type type) =>
            type.IsPrimitive
            || type.IsEnum
            || type == typeof(string)
            || type == typeof(decimal)
            || type.IsValueType && Fields(type).All(f => IsValue(f.FieldType));

        static bool IsRecord(Type type) =>
            type.IsValueType
            || type.IsClass && type.Assembly != typeof(object).Assembly && !NotCopyable.Any(l => l.IsAssignableFrom(type));

        static IEnumerable<FieldInfo> Fields(Type? type)
        {
            if (type == null)
                return [];
            var own = type.GetFields(
                BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly);
            // GetFields leaves out the private fields of base classes, so each level of the
            // hierarchy is read separately.
            return Fields(type.BaseType).Concat(own);
        }
    }
}
