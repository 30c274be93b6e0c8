using System.Globalization;

namespace Frolix.Devtools;

/// <summary>What the program was started with.</summary>
sealed record CommandLine
{
    public bool ListSamples { get; private set; }
    public string? SampleName { get; private set; }
    public string? PictureFile { get; private set; }
    public bool PrintTree { get; private set; }

    /// <summary>The tree goes into what is hidden, too.</summary>
    public bool IncludeHidden { get; private set; }
    public bool ListUnusedPictures { get; private set; }
    public bool ListPictureUse { get; private set; }
    public double SampleTime { get; private set; } = 3;
    public (int Width, int Height)? Size { get; private set; }
    public string? Language { get; private set; }
    public string? Region { get; private set; }
    public bool ShowTouchMarks { get; private set; }
    public bool ShowFrameStats { get; private set; }
    public string? Profile { get; private set; }
    public int? Port { get; private set; }
    public double? MeasuringTime { get; private set; }
    public bool OpenGl { get; private set; } = true;

    /// <summary>The link through which the app was opened.</summary>
    public string? Link { get; private set; }

    public const string Help = """
        frolix                          the app
        frolix LINK                     the app, to join the room of an invitation
          --profile N                   the player of this name, with storage of their own; else the first that no window has
          --port N                      a room server of its own at this port, apart from the other windows of this machine
          --size WIDTHxHEIGHT           the window's or picture's size
          --language english|t.chinese  the interface's language
          --region hk|tw|intl           whose words and wording; Chinese is Hong Kong's unless this says otherwise
          --screens                     lists the samples: named situations of each screen
          --screen NAME                 opens one, alive
          --screen NAME --png FILE      no window: writes its picture
          --screen NAME --png FILE --marks  … with a frame and a name on all that can be touched
          --screen NAME --tree [all]    no window: lists its widgets; all: also hidden ones, keys of texts and kinds of buttons
          --at SECONDS                  … after this time (3)
          --unused                      lists the pictures that no sample shows
          --pictures                    lists which pictures belong to which game, and the sizes of letters
          --stats                       shows frame times and memory once a second
          --measure SECONDS             runs that long, prints start-up and frame times
          --no-opengl                   draws on the processor
        """;

    /// <summary>Reads the arguments; throws <see cref="FormatException"/> with a sentence for the person who typed them.</summary>
    public static CommandLine Parse(string[] arguments)
    {
        var commandLine = new CommandLine();
        for (var i = 0; i < arguments.Length; i++)
        {
            switch (arguments[i])
            {
                case "--screens": commandLine.ListSamples = true; break;
                case "--screen": commandLine.SampleName = NextValue(); break;
                case "--tree":
                    commandLine.PrintTree = true;
                    commandLine.IncludeHidden = i + 1 < arguments.Length && arguments[i + 1] == "all";
                    if (commandLine.IncludeHidden)
                        i++;
                    break;
                case "--marks": commandLine.ShowTouchMarks = true; break;
                case "--stats": commandLine.ShowFrameStats = true; break;
                case "--unused": commandLine.ListUnusedPictures = true; break;
                case "--pictures": commandLine.ListPictureUse = true; break;
                case "--png": commandLine.PictureFile = NextValue(); break;
                case "--at": commandLine.SampleTime = ParseSeconds(NextValue()); break;
                case "--size":
                    var size = NextValue().Split('x');
                    if (size.Length != 2
                        || !int.TryParse(size[0], out var width)
                        || !int.TryParse(size[1], out var height)
                        || width is < 100 or > 8000
                        || height is < 100 or > 8000)
                    {
                        throw new FormatException("--size takes a width and a height, such as 1920x1080.");
                    }
                    commandLine.Size = (width, height);
                    break;
                case "--language": commandLine.Language = NextValue(); break;
                case "--region":
                    commandLine.Region = NextValue();
                    if (commandLine.Region is not ("hk" or "tw" or "intl"))
                        throw new FormatException("--region takes hk, tw or intl.");
                    break;
                case "--profile":
                    commandLine.Profile = NextValue();
                    if (commandLine.Profile.Length is 0 or > 32
                        || !commandLine.Profile.All(c => char.IsAsciiLetterOrDigit(c) || c is '-' or '_'))
                    {
                        throw new FormatException("--profile takes a short name of letters and digits.");
                    }
                    break;
                case "--port":
                    commandLine.Port = ushort.TryParse(NextValue(), out var port) && port > 0
                        ? port
                        : throw new FormatException("--port takes a number from 1 to 65535.");
                    break;
                case "--measure": commandLine.MeasuringTime = ParseSeconds(NextValue()); break;
                case "--no-opengl": commandLine.OpenGl = false; break;
                case var link when link.Contains("://"): commandLine.Link = link; break;
                default: throw new FormatException($"Unknown: {arguments[i]}\n\n{Help}");
            }

            string NextValue()
            {
                i++;
                return i < arguments.Length ? arguments[i] : throw new FormatException($"{arguments[i - 1]} needs a value.");
            }
        }
        return commandLine;
    }

    static double ParseSeconds(string text) =>
        double.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var seconds) && seconds is >= 0 and <= 3600
            ? seconds
            : throw new FormatException($"{text} is no number of seconds.");
}
