using Frolix.Server.Rooms;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;

namespace Frolix.Server.Web;

/// <summary>What the server answers to plain HTTP: rooms, stored drawings, players' pictures and the app's web script.</summary>
sealed class WebAnswers(RoomStore rooms, string dataFolder)
{
    /// <summary>The web server copies what it is given at once, and waits only afterwards until the other end has taken it.</summary>
    const int MaxWritten = 64 << 10;

    readonly PictureStore pictures = new(Path.Combine(dataFolder, "pictures"));
    readonly LetterStore letters = new(Path.Combine(dataFolder, "feedback"));

    public Task AnswerAsync(HttpContext http)
    {
        var target = http.Features.GetRequiredFeature<IHttpRequestFeature>().RawTarget;
        var path = target.Split('?')[0].Split('/').Skip(1).Select(Uri.UnescapeDataString).ToArray();
        return (http.Request.Method, path) switch
        {
            ("GET", ["query" or "query_empty", var room]) => JsonAsync(http, rooms.Exists(room) ? """{"exists":true}""" : """{"exists":false}"""),
            ("GET", ["inspect", var room]) => TextAsync(http, rooms.Describe(room)),
            ("GET", ["binary" or "binary_sync", var room, var board]) => BytesAsync(http, rooms.Board(room, board)),
            ("GET", ["binary_all", var room]) => BytesAsync(http, rooms.BoardsByKey(room, "")),
            ("GET", ["binary_all", var room, var round, var group]) => BytesAsync(http, rooms.BoardsByKey(room, $"{round}_{group}_")),
            ("GET", ["~melkorin", "profile_pics", var file]) when file.EndsWith(".webp", StringComparison.Ordinal) => PictureAsync(http, file[..^5]),
            ("POST", ["~melkorin", "upload.php"]) => FormAsync(http, SavePictureAsync),
            ("POST", ["frolix_app.php"]) => FormAsync(http, RunCommandAsync),
            _ => RefuseAsync(http, StatusCodes.Status404NotFound),
        };
    }

    async Task PictureAsync(HttpContext http, string uid) =>
        await BytesAsync(http, await pictures.LoadAsync(uid).ConfigureAwait(false) is { } picture ? [picture] : null, "image/webp").ConfigureAwait(false);

    async Task SavePictureAsync(HttpContext http, IFormCollection form)
    {
        var uid = form["uid"].ToString();
        if (form["command"] != "update_profile" || uid is "" || form.Files["file2"] is not { } file)
        {
            await RefuseAsync(http, StatusCodes.Status400BadRequest).ConfigureAwait(false);
            return;
        }
        await using var picture = file.OpenReadStream();
        if (await pictures.SaveAsync(uid, picture).ConfigureAwait(false))
            await JsonAsync(http, """{"result":"Success"}""").ConfigureAwait(false);
        else
            await RefuseAsync(http, StatusCodes.Status400BadRequest).ConfigureAwait(false);
    }

    /// <summary>Copies of the user's own lists have nobody to read them here: they are taken and dropped.</summary>
    Task RunCommandAsync(HttpContext http, IFormCollection form) => form["command"].ToString() switch
    {
        "getvars" => VariablesAsync(http),
        "mail" => SaveLetterAsync(http, form),
        "custom" or "custom_fire_rules" or "custom_wheel" => JsonAsync(http, """{"result":"Success"}"""),
        _ => RefuseAsync(http, StatusCodes.Status400BadRequest),
    };

    async Task SaveLetterAsync(HttpContext http, IFormCollection form)
    {
        if (string.IsNullOrWhiteSpace(form["content"]))
            await RefuseAsync(http, StatusCodes.Status400BadRequest).ConfigureAwait(false);
        else if (await letters.SaveAsync(rooms.UtcNow, $"{form["uid"]}\nmail: {form["mail"]}\ntel: {form["tel"]}\n\n{form["content"]}\n").ConfigureAwait(false))
            await JsonAsync(http, """{"result":"Success"}""").ConfigureAwait(false);
        else
            await RefuseAsync(http, StatusCodes.Status507InsufficientStorage).ConfigureAwait(false);
    }

    static async Task VariablesAsync(HttpContext http)
    {
        await using var variables = typeof(WebAnswers).Assembly.GetManifestResourceStream("variables.json")!;
        http.Response.ContentType = "application/json; charset=utf-8";
        await variables.CopyToAsync(http.Response.Body).ConfigureAwait(false);
    }

    static async Task FormAsync(HttpContext http, Func<HttpContext, IFormCollection, Task> answer)
    {
        IFormCollection form;
        try
        {
            form = await http.Request.ReadFormAsync().ConfigureAwait(false);
        }
        catch (Exception e) when (e is InvalidDataException or InvalidOperationException or BadHttpRequestException)
        {
            await RefuseAsync(http, StatusCodes.Status400BadRequest).ConfigureAwait(false);
            return;
        }
        await answer(http, form).ConfigureAwait(false);
    }

    static Task JsonAsync(HttpContext http, string json)
    {
        http.Response.ContentType = "application/json";
        return http.Response.WriteAsync(json);
    }

    static Task TextAsync(HttpContext http, string? text)
    {
        if (text is null)
            return RefuseAsync(http, StatusCodes.Status404NotFound);
        http.Response.ContentType = "text/plain; charset=utf-8";
        return http.Response.WriteAsync(text);
    }

    static async Task BytesAsync(HttpContext http, ReadOnlyMemory<byte>[]? parts, string type = "application/octet-stream")
    {
        if (parts is null)
        {
            await RefuseAsync(http, StatusCodes.Status404NotFound).ConfigureAwait(false);
            return;
        }
        http.Response.ContentType = type;
        http.Response.ContentLength = parts.Sum(part => (long)part.Length);
        foreach (var part in parts)
            for (var from = 0; from < part.Length; from += MaxWritten)
                await http.Response.Body.WriteAsync(part[from..Math.Min(from + MaxWritten, part.Length)], http.RequestAborted).ConfigureAwait(false);
    }

    static Task RefuseAsync(HttpContext http, int status)
    {
        http.Response.StatusCode = status;
        return Task.CompletedTask;
    }
}
