using System.Runtime.InteropServices;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// The system's fonts, for characters that our fonts lack.
/// On Linux, this class searches for them with fontconfig if it is installed.
/// Our build of Skia doesn't contain fontconfig, because Skia then couldn't start on computers without it.
/// </summary>
static partial class SystemFonts
{
    const string Library = "libfontconfig.so.1";

    static readonly bool HasFontconfig = OperatingSystem.IsLinux() && NativeLibrary.TryLoad(Library, out _);
    static readonly Dictionary<(int, bool), SKTypeface?> FaceByCharacter = [];
    static readonly Dictionary<(string, int), SKTypeface?> FaceByFile = [];

    /// <summary>A font that has this character. Null if the system has none.</summary>
    /// <param name="isEmoji">Whether a coloured emoji is preferred to an outline.</param>
    public static SKTypeface? FindFace(int character, bool isEmoji)
    {
        if (!FaceByCharacter.TryGetValue((character, isEmoji), out var face))
        {
            // On a Mac, Skia ignores the request for an emoji, so the font is named.
            face = HasFontconfig
                ? FindByFontconfig(character, isEmoji)
                : SKFontManager.Default.MatchCharacter(
                    isEmoji ? "Apple Color Emoji" : null, SKFontStyle.Bold,
                    isEmoji ? ["und-Zsye"] : null, character);
            // The best match may still lack the character.
            if (face != null)
            {
                using var font = new SKFont(face);
                face = font.ContainsGlyph(character) ? face : null;
            }
            FaceByCharacter[(character, isEmoji)] = face;
        }
        return face;
    }

    static SKTypeface? FindByFontconfig(int character, bool isEmoji)
    {
        const int bold = 200, matchPattern = 0;
        var pattern = FcPatternCreate();
        var characters = FcCharSetCreate();
        nint found = 0;
        try
        {
            FcCharSetAddChar(characters, (uint)character);
            FcPatternAddCharSet(pattern, "charset", characters);
            FcPatternAddInteger(pattern, "weight", bold);
            if (isEmoji)
                FcPatternAddString(pattern, "family", "emoji");

            FcConfigSubstitute(0, pattern, matchPattern);
            FcDefaultSubstitute(pattern);
            found = FcFontMatch(0, pattern, out _);
            if (found == 0 || FcPatternGetString(found, "file", 0, out var path) != 0)
                return null;
            // If there is no font with emojis, fontconfig returns any other font, even for a character that our fonts have.
            if (isEmoji && (FcPatternGetBool(found, "color", 0, out var hasColour) != 0 || hasColour == 0))
                return null;

            _ = FcPatternGetInteger(found, "index", 0, out var index);
            var file = (Marshal.PtrToStringUTF8(path)!, index);
            if (!FaceByFile.TryGetValue(file, out var face))
                FaceByFile[file] = face = SKTypeface.FromFile(file.Item1, file.Item2);
            return face;
        }
        finally
        {
            FcCharSetDestroy(characters);
            FcPatternDestroy(pattern);
            if (found != 0)
                FcPatternDestroy(found);
        }
    }

    [LibraryImport(Library)]
    private static partial nint FcPatternCreate();

    [LibraryImport(Library)]
    private static partial void FcPatternDestroy(nint pattern);

    [LibraryImport(Library)]
    private static partial nint FcCharSetCreate();

    [LibraryImport(Library)]
    private static partial void FcCharSetDestroy(nint set);

    [LibraryImport(Library)]
    private static partial int FcCharSetAddChar(nint set, uint character);

    [LibraryImport(Library, StringMarshalling = StringMarshalling.Utf8)]
    private static partial int FcPatternAddCharSet(nint pattern, string name, nint set);

    [LibraryImport(Library, StringMarshalling = StringMarshalling.Utf8)]
    private static partial int FcPatternAddInteger(nint pattern, string name, int value);

    [LibraryImport(Library, StringMarshalling = StringMarshalling.Utf8)]
    private static partial int FcPatternAddString(nint pattern, string name, string value);

    [LibraryImport(Library)]
    private static partial int FcConfigSubstitute(nint config, nint pattern, int kind);

    [LibraryImport(Library)]
    private static partial void FcDefaultSubstitute(nint pattern);

    [LibraryImport(Library)]
    private static partial nint FcFontMatch(nint config, nint pattern, out int result);

    [LibraryImport(Library, StringMarshalling = StringMarshalling.Utf8)]
    private static partial int FcPatternGetString(nint pattern, string name, int number, out nint value);

    [LibraryImport(Library, StringMarshalling = StringMarshalling.Utf8)]
    private static partial int FcPatternGetInteger(nint pattern, string name, int number, out int value);

    [LibraryImport(Library, StringMarshalling = StringMarshalling.Utf8)]
    private static partial int FcPatternGetBool(nint pattern, string name, int number, out int value);
}
