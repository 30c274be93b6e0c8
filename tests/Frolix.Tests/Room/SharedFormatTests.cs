using System.Collections;
using System.Globalization;
using System.Runtime.CompilerServices;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Tests.Room;

/// <summary>
/// Friends with different versions of the app play together, so the records that they exchange are a fixed format.
/// </summary>
public sealed class SharedFormatTests
{
    const string Advice = """
        The records that apps exchange have changed. {0} shows the format of the released versions.
        - Only a new field was added: older versions skip it. Add its line to the file.
        - Only a field was removed whose default suits older versions: they read this default. Remove its line from the file.
        - A value was added to an enumeration, or a field or its type or default was changed or removed: older versions
          would read something else. If that isn't necessary, undo it. Otherwise increase SharedRoom.kVersion,
          unless this release has already done so, and update the file.
        Lines that only the file contains begin with -, and lines that only the code contains with +:
        {1}
        """;

    [Fact]
    public void Records_keep_the_format_that_other_versions_of_the_app_can_read()
    {
        var file = Path.Combine(Path.GetDirectoryName(GetSourcePath())!, "shared-format.txt");
        string[] expected = File.ReadAllLines(file), actual = [.. DescribeFormat()];
        var changes = expected.Except(actual).Select(line => "- " + line).Concat(actual.Except(expected).Select(line => "+ " + line));
        Assert.True(expected.SequenceEqual(actual), string.Format(CultureInfo.InvariantCulture, Advice, file, string.Join('\n', changes)));
    }

    static string GetSourcePath([CallerFilePath] string path = "") => path;

    /// <summary>A line for each field of each record, and for each value of an enumeration.</summary>
    static IEnumerable<string> DescribeFormat()
    {
        var types = new SortedDictionary<string, Type>(StringComparer.Ordinal);
        foreach (var type in typeof(Wolf).GetNestedTypes().Where(type => type.IsSubclassOf(typeof(Wolf.Entity)) && !type.IsAbstract))
            AddType(type);
        return types.SelectMany(type => type.Value.IsEnum
            ? Enum.GetValues(type.Value).Cast<Enum>().Select(value => $"{type.Key}.{value} = {value:D}")
            : RecordType.Of(type.Value).Members.Select(member =>
                $"{type.Key}.{member.Name}: {NameOf(member.Field.FieldType)} = {Describe(member.Default)}"));

        void AddType(Type type)
        {
            if (type.IsArray)
                AddType(type.GetElementType()!);
            foreach (var argument in type.GetGenericArguments())
                AddType(argument);
            if (type.Assembly != typeof(Wolf).Assembly || !types.TryAdd(type.Name, type) || type.IsEnum)
                return;
            foreach (var member in RecordType.Of(type).Members)
                AddType(member.Field.FieldType);
        }
    }

    static string NameOf(Type type) => type.IsArray ? $"{NameOf(type.GetElementType()!)}[]"
        : type.IsGenericType ? $"{type.Name.Split('`')[0]}<{string.Join(", ", type.GetGenericArguments().Select(NameOf))}>"
        : type.Name;

    static string Describe(object? value) => value switch
    {
        null => "null",
        string text => $"\"{text}\"",
        ICollection { Count: 0 } => "empty",
        IFormattable number => number.ToString(null, CultureInfo.InvariantCulture),
        _ => value.ToString()!,
    };
}
