using System.Net;
using Frolix.Server.Guests;
using Frolix.Server.Rooms;
using Frolix.Wire;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.WebUtilities;

namespace Frolix.Server.Web;

/// <summary>
/// Responds to plain HTTP requests: for rooms, stored drawings, players' pictures,
/// the invitation page and the app's web script.
/// </summary>
/// <param name="isPlayerOwned">Whether the server belongs to a player's app. Other computers are its guests.</param>
sealed class WebRequestHandler(RoomStore rooms, string dataFolder, bool isPlayerOwned = false)
{
    /// <summary>The web server copies each block before it waits for the client, so the blocks are small.</summary>
    const int MaxWriteSize = 16 << 10;

    readonly PictureStore pictures = new(Path.Combine(dataFolder, "pictures"), isPlayerOwned ? 200 : 2000);
    readonly ServerKey key = new(dataFolder);
    readonly FeedbackStore feedback = new(Path.Combine(dataFolder, "feedback"));

    public Task HandleAsync(HttpContext http)
    {
        var target = http.Features.GetRequiredFeature<IHttpRequestFeature>().RawTarget;
        var path = target.Split('?')[0].Split('/').Skip(1).Select(Uri.UnescapeDataString).ToArray();
        var household = rooms.Households.Of(http.Connection.RemoteIpAddress);
        if (path is ["query" or "query_empty" or "inspect" or "binary" or "binary_sync" or "binary_all", var code, ..]
            && !rooms.CheckCode(household, code))
        {
            return RefuseAsync(http, StatusCodes.Status429TooManyRequests);
        }

        // The web server removes the body from the response to a HEAD request.
        var method = HttpMethods.IsHead(http.Request.Method) ? HttpMethods.Get : http.Request.Method;
        return (method, path) switch
        {
            ("GET", ["query", var room])
                when QueryHelpers.ParseQuery(target[(target.IndexOf('?') + 1)..]).TryGetValue("challenge", out var challenge) =>
                JsonAsync(http, CreateProofResponse(http.Connection, rooms.Exists(room), $"{challenge}")),
            // Apps use "query" to offer the way back into a game, so an empty lobby doesn't count.
            // Voice rooms count even if they are empty: for them, apps use "query_empty".
            ("GET", ["query", var room]) when isPlayerOwned && !household.IsLocal && rooms.IsDeserted(room) =>
                JsonAsync(http, """{"exists":false}"""),
            ("GET", ["query" or "query_empty", var room]) =>
                JsonAsync(http, rooms.Exists(room) ? """{"exists":true}""" : """{"exists":false}"""),
            ("GET", ["inspect", var room]) => TextAsync(http, rooms.Describe(room)),
            ("GET", ["binary" or "binary_sync", var room, var board]) => BytesAsync(http, household, rooms.ReadBoard(room, board)),
            ("GET", ["binary_all", var room]) => BytesAsync(http, household, rooms.ReadBoards(room, "")),
            ("GET", ["binary_all", var room, var round, var group]) =>
                BytesAsync(http, household, rooms.ReadBoards(room, $"{round}_{group}_")),
            ("GET", ["guests"]) when isPlayerOwned && household.IsLocal =>
                JsonAsync(http, $$"""{"guests":{{rooms.GuestCount}}}"""),
            ("GET", ["frolix"]) => PageAsync(http, InvitationPage.Write(target, http.Request.Headers.AcceptLanguage.ToString())),
            ("GET", ["~melkorin", "profile_pics", var file]) when file.EndsWith(".webp", StringComparison.Ordinal) =>
                PictureAsync(http, household, file[..^5]),
            ("POST", ["~melkorin", "upload.php"]) => FormAsync(http, household, form => SavePictureAsync(http, household, form)),
            ("POST", ["frolix_app.php"]) when !isPlayerOwned || household.IsLocal =>
                FormAsync(http, household, form => RunCommandAsync(http, household, form)),
            _ => RefuseAsync(http, StatusCodes.Status404NotFound),
        };
    }

    string CreateProofResponse(ConnectionInfo connection, bool exists, string challenge)
    {
        var (publicKey, proof) = key.Prove(
            challenge,
            new((connection.LocalIpAddress ?? IPAddress.None).MapToIPv4(), connection.LocalPort));
        // Older apps need "players" to recognise a friend's computer.
        return WireJson.Write(new WireMap { ["exists"] = exists, ["players"] = isPlayerOwned, ["key"] = publicKey, ["proof"] = proof });
    }

    async Task PictureAsync(HttpContext http, Household household, string uid)
    {
        var picture = await pictures.LoadAsync(uid).ConfigureAwait(false);
        await BytesAsync(http, household, picture == null ? null : [picture], "image/webp").ConfigureAwait(false);
    }

    async Task SavePictureAsync(HttpContext http, Household household, IFormCollection form)
    {
        var uid = form["uid"].ToString();
        if (form["command"] != "update_profile" || uid.Length == 0 || form.Files["file2"] is not { } file)
        {
            await RefuseAsync(http, StatusCodes.Status400BadRequest).ConfigureAwait(false);
            return;
        }
        if (!household.PictureLimit.TryTake())
        {
            await RefuseAsync(http, StatusCodes.Status429TooManyRequests).ConfigureAwait(false);
            return;
        }

        await using var picture = file.OpenReadStream();
        if (await pictures.SaveAsync(uid, form["secret"].ToString(), picture).ConfigureAwait(false))
            await JsonAsync(http, """{"result":"Success"}""").ConfigureAwait(false);
        else
            await RefuseAsync(http, StatusCodes.Status400BadRequest).ConfigureAwait(false);
    }

    /// <summary>
    /// Runs a command of the app's web script.
    /// The custom commands send copies of the user's own lists, which the server doesn't need.
    /// </summary>
    Task RunCommandAsync(HttpContext http, Household household, IFormCollection form) => form["command"].ToString() switch
    {
        "getvars" => VariablesAsync(http),
        "mail" => SaveFeedbackAsync(http, household, form),
        "custom" or "custom_fire_rules" or "custom_wheel" => JsonAsync(http, """{"result":"Success"}"""),
        _ => RefuseAsync(http, StatusCodes.Status400BadRequest),
    };

    async Task SaveFeedbackAsync(HttpContext http, Household household, IFormCollection form)
    {
        if (string.IsNullOrWhiteSpace(form["content"]))
            await RefuseAsync(http, StatusCodes.Status400BadRequest).ConfigureAwait(false);
        else if (!household.FeedbackLimit.TryTake())
            await RefuseAsync(http, StatusCodes.Status429TooManyRequests).ConfigureAwait(false);
        else if (await feedback.SaveAsync(rooms.UtcNow, TextOf(form)).ConfigureAwait(false))
            await JsonAsync(http, """{"result":"Success"}""").ConfigureAwait(false);
        else
            await RefuseAsync(http, StatusCodes.Status507InsufficientStorage).ConfigureAwait(false);

        static string TextOf(IFormCollection form) =>
            $"{form["uid"]}\nmail: {form["mail"]}\ntel: {form["tel"]}\n\n{form["content"]}\n";
    }

    static async Task VariablesAsync(HttpContext http)
    {
        await using var variables = typeof(WebRequestHandler).Assembly.GetManifestResourceStream("variables.json")!;
        http.Response.ContentType = "application/json; charset=utf-8";
        await variables.CopyToAsync(http.Response.Body).ConfigureAwait(false);
    }

    async Task FormAsync(HttpContext http, Household household, Func<IFormCollection, Task> handleForm)
    {
        // A slow client occupies this memory until all bytes have arrived.
        var length = http.Request.ContentLength ?? RoomServer.MaxRequestBytes;
        if (length > RoomServer.MaxRequestBytes || !household.TransitBudget.TryTake(length))
        {
            await RefuseAsync(http, StatusCodes.Status503ServiceUnavailable).ConfigureAwait(false);
            return;
        }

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
        finally
        {
            household.TransitBudget.Take(-length);
        }
        await handleForm(form).ConfigureAwait(false);
    }

    static Task JsonAsync(HttpContext http, string json)
    {
        http.Response.ContentType = "application/json";
        return http.Response.WriteAsync(json);
    }

    Task TextAsync(HttpContext http, string? text)
    {
        if (text == null)
            return RefuseAsync(http, StatusCodes.Status404NotFound);
        http.Response.ContentType = "text/plain; charset=utf-8";
        return http.Response.WriteAsync(text);
    }

    Task PageAsync(HttpContext http, string? page)
    {
        if (page == null)
            return RefuseAsync(http, StatusCodes.Status404NotFound);
        http.Response.Headers.ContentSecurityPolicy = InvitationPage.Policy;
        http.Response.ContentType = "text/html; charset=utf-8";
        return http.Response.WriteAsync(page);
    }

    async Task BytesAsync(
        HttpContext http, Household household, ReadOnlyMemory<byte>[]? parts, string type = "application/octet-stream")
    {
        if (parts == null)
        {
            await RefuseAsync(http, StatusCodes.Status404NotFound).ConfigureAwait(false);
            return;
        }

        // A slow client occupies this memory until it has received all bytes, even if the room has already removed them.
        var length = parts.Sum(part => (long)part.Length);
        if (!household.TransitBudget.TryTake(length))
        {
            await RefuseAsync(http, StatusCodes.Status503ServiceUnavailable).ConfigureAwait(false);
            return;
        }
        try
        {
            http.Response.ContentType = type;
            http.Response.ContentLength = length;
            foreach (var part in parts)
                for (var from = 0; from < part.Length; from += MaxWriteSize)
                {
                    var next = part[from..Math.Min(from + MaxWriteSize, part.Length)];
                    await http.Response.Body.WriteAsync(next, http.RequestAborted).ConfigureAwait(false);
                }
        }
        finally
        {
            household.TransitBudget.Take(-length);
        }
    }

    Task RefuseAsync(HttpContext http, int status)
    {
        var isLimit = status is StatusCodes.Status429TooManyRequests
            or StatusCodes.Status503ServiceUnavailable or StatusCodes.Status507InsufficientStorage;
        if (isLimit)
            rooms.Households.Refused($"a web request, with status {status}");
        http.Response.StatusCode = status;
        return Task.CompletedTask;
    }
}
