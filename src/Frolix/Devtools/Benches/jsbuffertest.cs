using System.Buffers.Binary;

namespace Frolix.Devtools.Benches;

#pragma warning disable CS8981 // The type's name is short and in lower case.

/// <summary>
/// Splits the body of a server's response into records. The four bytes before each record contain its length.
/// </summary>
static class jsbuffertest
{
    const int PrefixSize = 4;

    /// <summary>The last record may be incomplete.</summary>
    /// <exception cref="InvalidDataException">A length is missing or negative.</exception>
    public static List<byte[]> ByteArrayToByteArrayList(ReadOnlySpan<byte> data)
    {
        List<byte[]> records = [];
        while (data.Length > 0)
        {
            var length = data.Length < PrefixSize ? -1 : BinaryPrimitives.ReadInt32LittleEndian(data);
            if (length < 0)
                throw new InvalidDataException($"There is no length where record {records.Count + 1} begins.");
            data = data[PrefixSize..];
            records.Add(data[..Math.Min(length, data.Length)].ToArray());
            data = data[records[^1].Length..];
        }
        return records;
    }
}
