using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>Reads texts that contain a JSON list.</summary>
static class StallTexts
{
    public static string[] ReadList(string key)
    {
        var text = Platform.Current.FindText(key);
        if (text == null)
            Assets.ReportMissing("text", key);
        return Json.TryRead(text ?? "", out string[]? list) && list != null ? list : [];
    }
}
