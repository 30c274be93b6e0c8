using System.Globalization;

namespace Frolix.Devtools;

/// <summary>The options with which the app was started.</summary>
sealed record CommandLine
{
    public bool PrintsHelp { get; private set; }
    public bool PrintsVersion { get; private set; }
    public bool ListsSamples { get; private set; }
    public string? SampleName { get; private set; }
    public string? PictureFile { get; private set; }
    public bool PrintsTree { get; private set; }

    /// <summary>Whether the tree includes the contents of hidden widgets.</summary>
    public bool IncludesHidden { get; private set; }
    public bool ListsUnusedPictures { get; private set; }
    public bool ListsPictureUse { get; private set; }
    public double SampleTime { get; private set; } = 3;
    public (int Width, int Height)? Size { get; private set; }
    public string? Language { get; private set; }
    public string? Region { get; private set; }
    public bool ShowsTouchMarks { get; private set; }
    public bool ShowsFrameStats { get; private set; }
    public string? Profile { get; private set; }
    public int? Port { get; private set; }
    public double? MeasuringTime { get; private set; }
    public bool OpenGl { get; private set; } = true;

    /// <summary>The link that has opened the app.</summary>
    public string? Link { get; private set; }

    public const string Help = """
        Frolix                          starts the app
        Frolix LINK                     opens the invitation in this link
          --profile NAME                uses the player's profile with this name. By default, each window uses the first free profile
          --port NUMBER                 uses its own room server on this port. By default, all windows share the server on port 5005
          --size WIDTHxHEIGHT           sets the size of the window or picture, in pixels
          --language english|t.chinese  sets the language
          --region hk|tw|intl           sets the region, which affects the words of the games and the wording of texts
          --screens                     lists the samples, which show each screen in typical situations
          --screen NAME                 opens a sample
          --screen NAME --png FILE      saves a picture of a sample, without opening a window
          --screen NAME --png FILE --marks  the same, with a frame and a name on everything that can be touched
          --screen NAME --tree [all]    lists the widgets of a sample. With "all", also lists hidden widgets and details
          --at SECONDS                  how many seconds a sample runs before it is saved or listed. The default is 3
          --unused                      lists the pictures that no sample shows
          --pictures                    lists the pictures of each game, and all font sizes
          --stats                       shows frame times and memory once a second
          --measure SECONDS             runs the app for this many seconds, and prints the start-up time and the frame times
          --no-opengl                   draws without the graphics card
          --version                     prints the version and the commit
        """;

    /// <summary>Parses the arguments. Throws a <see cref="FormatException"/> with a message for the user.</summary>
    public static CommandLine Parse(string[] arguments)
    {
        var commandLine = new CommandLine();
        for (var i = 0; i < arguments.Length; i++)
        {
            switch (arguments[i])
            {
                case "--help" or "-h": commandLine.PrintsHelp = true; break;
                case "--version": commandLine.PrintsVersion = true; break;
                case "--screens": commandLine.ListsSamples = true; break;
                case "--screen": commandLine.SampleName = TakeNextValue(); break;
                case "--tree":
                    commandLine.PrintsTree = true;
                    commandLine.IncludesHidden = i + 1 < arguments.Length && arguments[i + 1] == "all";
                    if (commandLine.IncludesHidden)
                        i++;
                    break;
                case "--marks": commandLine.ShowsTouchMarks = true; break;
                case "--stats": commandLine.ShowsFrameStats = true; break;
                case "--unused": commandLine.ListsUnusedPictures = true; break;
                case "--pictures": commandLine.ListsPictureUse = true; break;
                case "--png": commandLine.PictureFile = TakeNextValue(); break;
                case "--at": commandLine.SampleTime = ParseSeconds(TakeNextValue()); break;
                case "--size":
                    var size = TakeNextValue().Split('x');
                    if (size.Length != 2
                        || !int.TryParse(size[0], out var width)
                        || !int.TryParse(size[1], out var height)
                        || width is < 100 or > 8000
                        || height is < 100 or > 8000)
                    {
                        throw new FormatException("--size needs a width and a height from 100 to 8000, for example 1920x1080.");
                    }
                    commandLine.Size = (width, height);
                    break;
                case "--language": commandLine.Language = TakeNextValue(); break;
                case "--region":
                    commandLine.Region = TakeNextValue();
                    if (commandLine.Region is not ("hk" or "tw" or "intl"))
                        throw new FormatException("--region must be hk, tw or intl.");
                    break;
                case "--profile":
                    commandLine.Profile = TakeNextValue();
                    if (commandLine.Profile.Length is 0 or > 32
                        || !commandLine.Profile.All(c => char.IsAsciiLetterOrDigit(c) || c is '-' or '_'))
                    {
                        throw new FormatException("--profile needs a name of up to 32 letters, digits, hyphens and underscores.");
                    }
                    break;
                case "--port":
                    commandLine.Port = ushort.TryParse(TakeNextValue(), out var port) && port > 0
                        ? port
                        : throw new FormatException("--port needs a number from 1 to 65535.");
                    break;
                case "--measure": commandLine.MeasuringTime = ParseSeconds(TakeNextValue()); break;
                case "--no-opengl": commandLine.OpenGl = false; break;
                case var link when link.Contains("://"): commandLine.Link = link; break;
                default: throw new FormatException($"Unknown option: {arguments[i]}\n\n{Help}");
            }

            string TakeNextValue()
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
            : throw new FormatException($"{text} isn't a number of seconds from 0 to 3600.");
}
