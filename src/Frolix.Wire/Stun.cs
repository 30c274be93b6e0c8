using System.Buffers.Binary;
using System.Net;
using System.Security.Cryptography;
using System.Text;

namespace Frolix.Wire;

/// <summary>The STUN messages (RFC 8489) with which callers find a direct connection to each other.</summary>
/// <param name="Id">24 hexadecimal digits, which the response repeats.</param>
/// <param name="Mapped">The address from which the request arrived.</param>
/// <param name="SignedAt">The position of the signature. -1 if there is none.</param>
public sealed record Stun(ushort Type, string Id, string User, IPEndPoint? Mapped, int SignedAt)
{
    public const ushort Request = 0x0001, Success = 0x0101;

    const uint Cookie = 0x2112A442;
    const ushort UserName = 0x0006, XorMapped = 0x0020, IntegritySha256 = 0x001C;
    const int HeaderSize = 20, SignatureSize = 32;

    public static string NewId() => Convert.ToHexString(RandomNumberGenerator.GetBytes(12));

    public static byte[] Write(ushort type, string id, string user = "", IPEndPoint? mapped = null, byte[]? key = null)
    {
        var message = new byte[256];
        var length = HeaderSize;
        BinaryPrimitives.WriteUInt16BigEndian(message, type);
        BinaryPrimitives.WriteUInt32BigEndian(message.AsSpan(4), Cookie);
        Convert.FromHexString(id).CopyTo(message, 8);

        if (user.Length > 0)
            Add(UserName, Encoding.ASCII.GetBytes(user));
        if (mapped != null)
            Add(XorMapped, EncodeAddress(mapped, message.AsSpan(4, 16)));

        // The signature covers this length, which must already include the signature itself.
        BinaryPrimitives.WriteUInt16BigEndian(message.AsSpan(2), (ushort)(length - HeaderSize + (key == null ? 0 : 4 + SignatureSize)));
        if (key != null)
            Add(IntegritySha256, HMACSHA256.HashData(key, message.AsSpan(0, length)));
        return message[..length];

        void Add(ushort kind, ReadOnlySpan<byte> value)
        {
            BinaryPrimitives.WriteUInt16BigEndian(message.AsSpan(length), kind);
            BinaryPrimitives.WriteUInt16BigEndian(message.AsSpan(length + 2), (ushort)value.Length);
            value.CopyTo(message.AsSpan(length + 4));
            length += 4 + Padded(value.Length);
        }
    }

    /// <summary>Null if the datagram isn't a STUN message.</summary>
    public static Stun? Read(ReadOnlySpan<byte> datagram)
    {
        if (datagram.Length < HeaderSize
            || datagram[0] > 3
            || BinaryPrimitives.ReadUInt32BigEndian(datagram[4..]) != Cookie
            || BinaryPrimitives.ReadUInt16BigEndian(datagram[2..]) + HeaderSize != datagram.Length)
        {
            return null;
        }

        var user = "";
        IPEndPoint? mapped = null;
        var signedAt = -1;
        for (var position = HeaderSize; position + 4 <= datagram.Length && signedAt < 0;)
        {
            int kind = BinaryPrimitives.ReadUInt16BigEndian(datagram[position..]);
            int length = BinaryPrimitives.ReadUInt16BigEndian(datagram[(position + 2)..]);
            if (position + 4 + length > datagram.Length)
                return null;

            var value = datagram.Slice(position + 4, length);
            if (kind == UserName)
                user = Encoding.ASCII.GetString(value);
            else if (kind == XorMapped && length is 8 or 20)
                mapped = DecodeAddress(value, datagram.Slice(4, 16));
            else if (kind == IntegritySha256 && length == SignatureSize)
                signedAt = position;
            position += 4 + Padded(length);
        }

        var id = Convert.ToHexString(datagram.Slice(8, 12));
        return new(BinaryPrimitives.ReadUInt16BigEndian(datagram), id, user, mapped, signedAt);
    }

    /// <summary>Whether the signature ends the datagram and was made with this key.</summary>
    public bool IsSigned(ReadOnlySpan<byte> datagram, byte[] key) =>
        SignedAt > 0
        && SignedAt + 4 + SignatureSize == datagram.Length
        && CryptographicOperations.FixedTimeEquals(datagram[(SignedAt + 4)..], HMACSHA256.HashData(key, datagram[..SignedAt]));

    static int Padded(int length) => (length + 3) / 4 * 4;

    static byte[] EncodeAddress(IPEndPoint address, ReadOnlySpan<byte> mask)
    {
        var ip = address.Address.GetAddressBytes();
        var value = new byte[4 + ip.Length];
        value[1] = (byte)(ip.Length == 4 ? 1 : 2);
        BinaryPrimitives.WriteUInt16BigEndian(value.AsSpan(2), (ushort)(address.Port ^ (int)(Cookie >> 16)));
        for (var i = 0; i < ip.Length; i++)
            value[4 + i] = (byte)(ip[i] ^ mask[i]);
        return value;
    }

    static IPEndPoint DecodeAddress(ReadOnlySpan<byte> value, ReadOnlySpan<byte> mask)
    {
        var ip = value[4..].ToArray();
        for (var i = 0; i < ip.Length; i++)
            ip[i] ^= mask[i];
        return new(new IPAddress(ip), BinaryPrimitives.ReadUInt16BigEndian(value[2..]) ^ (int)(Cookie >> 16));
    }
}
