using System.Buffers.Binary;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SkiaSharp;
using static SDL.SDL3;

namespace Frolix.Engine;

sealed unsafe class SystemClipboard : IClipboard
{
    /// <summary>
    /// Both formats are offered, because some apps only support one. On Windows, simple apps only check the first.
    /// </summary>
    const string Png = "image/png", Bmp = "image/bmp";

    public string Text
    {
        get => SDL_GetClipboardText() ?? "";
        set => SDL_SetClipboardText(value);
    }

    public void SetImage(SKImage image)
    {
        using var png = image.Encode(SKEncodedImageFormat.Png, 100);
        var copy = new CopiedImage(png.ToArray(), ToBmp(image));
        string[] types = OperatingSystem.IsWindows() ? [Bmp, Png] : [Png, Bmp];
        if (!SDL_SetClipboardData(&ProvideData, &FreeData, GCHandle.ToIntPtr(GCHandle.Alloc(copy)), types))
            Log.Warning($"The picture can't be copied: {SDL_GetError()}");
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static nint ProvideData(nint state, byte* type, nuint* size)
    {
        var copy = (CopiedImage)GCHandle.FromIntPtr(state).Target!;
        var (data, length) = Marshal.PtrToStringUTF8((nint)type) == Bmp ? (copy.Bmp, copy.BmpSize) : (copy.Png, copy.PngSize);
        *size = length;
        return data;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void FreeData(nint state)
    {
        var handle = GCHandle.FromIntPtr(state);
        ((CopiedImage)handle.Target!).Dispose();
        handle.Free();
    }

    /// <summary>An uncompressed BMP file.</summary>
    static byte[] ToBmp(SKImage image)
    {
        const int headerSize = 54;
        var rowSize = image.Width * 3 + 3 & ~3;
        var file = new byte[headerSize + rowSize * image.Height];

        "BM"u8.CopyTo(file);
        Write(2, file.Length);
        Write(10, headerSize);
        Write(14, 40);
        Write(18, image.Width);
        Write(22, image.Height);
        file[26] = 1;
        file[28] = 24;
        Write(34, rowSize * image.Height);

        using var pixels = new SKBitmap(new SKImageInfo(image.Width, image.Height, SKColorType.Bgra8888, SKAlphaType.Opaque));
        image.ReadPixels(pixels.Info, pixels.GetPixels(), pixels.RowBytes, 0, 0);
        var source = pixels.GetPixelSpan();
        for (var y = 0; y < image.Height; y++)
            for (var x = 0; x < image.Width; x++)
                source.Slice(y * pixels.RowBytes + x * 4, 3).CopyTo(file.AsSpan(headerSize + (image.Height - 1 - y) * rowSize + x * 3));
        return file;

        void Write(int offset, int value) => BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(offset), value);
    }

    /// <summary>Copies of the files in native memory, because the system reads them whenever the user pastes.</summary>
    sealed class CopiedImage(byte[] png, byte[] bmp) : IDisposable
    {
        public readonly nint Png = CopyToNative(png), Bmp = CopyToNative(bmp);
        public readonly nuint PngSize = (nuint)png.Length, BmpSize = (nuint)bmp.Length;

        static nint CopyToNative(byte[] data)
        {
            var copy = Marshal.AllocHGlobal(data.Length);
            Marshal.Copy(data, 0, copy, data.Length);
            return copy;
        }

        public void Dispose()
        {
            Marshal.FreeHGlobal(Png);
            Marshal.FreeHGlobal(Bmp);
        }
    }
}
