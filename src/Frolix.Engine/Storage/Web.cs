using System.Net;
using System.Text;

namespace Frolix.Engine;

/// <summary>
/// Sends requests to web servers for the running app. Errors of the network or the server throw no exceptions,
/// but are in the response. If app code awaits a response, it continues on the main thread.
/// </summary>
public static class Web
{
    static WebAccess Current => Platform.Current.Web;

    /// <inheritdoc cref="WebAccess.Get"/>
    public static Task<WebResponse> Get(
        string url,
        double timeout = WebAccess.Timeout, int maxBytes = WebAccess.MaxBytes, CancellationToken cancel = default,
        IReadOnlyList<(string Name, string Value)>? headers = null) =>
        Current.Get(url, timeout, maxBytes, cancel, headers);

    public static Task<WebResponse> Post(
        string url, IEnumerable<KeyValuePair<string, string>> form,
        double timeout = WebAccess.Timeout, int maxBytes = WebAccess.MaxBytes, CancellationToken cancel = default) =>
        Current.Post(url, form, timeout, maxBytes, cancel);

    public static Task<WebResponse> PostFiles(
        string url, IEnumerable<KeyValuePair<string, string>> form, IEnumerable<WebFile> uploads,
        double timeout = WebAccess.Timeout, int maxBytes = WebAccess.MaxBytes, CancellationToken cancel = default) =>
        Current.PostFiles(url, form, uploads, timeout, maxBytes, cancel);

    /// <summary>Escapes a text for use in a web address, for example as a folder, a name or a value.</summary>
    public static string Escape(string text) => Uri.EscapeDataString(text);

    /// <summary>
    /// Whether a text is a web page.
    /// Servers may send one instead of the requested data, for example to ask for a sign-in or to report an error.
    /// </summary>
    public static bool IsWebPage(string text) => text.AsSpan().TrimStart() is ['<', ..];

    /// <summary>Adds these values to an address, after a question mark.</summary>
    public static string WithQuery(string url, params ReadOnlySpan<(string Key, string Value)> values)
    {
        var result = new StringBuilder(url);
        var separator = url.Contains('?') ? '&' : '?';
        foreach (var (key, value) in values)
        {
            result.Append(separator).Append(Escape(key)).Append('=').Append(Escape(value));
            separator = '&';
        }
        return result.ToString();
    }
}

/// <summary>A file in a multipart form.</summary>
public sealed record WebFile(string Field, string Name, string Type, byte[] Bytes);

/// <summary>
/// A server's response.
/// <see cref="Status"/> is 0 if no server has responded. <see cref="Error"/> is null if the request succeeded.
/// </summary>
/// <param name="Encoding">The name of the text's encoding. Null if the server didn't send it.</param>
public sealed record WebResponse(int Status, byte[] Bytes, string? Error, string? Encoding = null)
{
    public bool IsOk => Error == null;

    /// <summary>The response as UTF-8 text.</summary>
    public string Text => FileStore.Decode(Bytes);
}

/// <summary>Sends the requests of <see cref="Web"/> for one running app.</summary>
public sealed class WebAccess : IDisposable
{
    public const double Timeout = 20;
    public const int MaxBytes = 16 << 20;

    const int MaxRedirects = 10;

    readonly TaskScheduler workers;
    HttpMessageHandler? handler;
    Lazy<HttpMessageInvoker> client;

    /// <param name="workers">Prepares requests and reads responses.</param>
    public WebAccess(TaskScheduler workers)
    {
        this.workers = workers;
        client = CreateClient();
    }

    /// <summary>Handles all requests instead of the network. Null for the network.</summary>
    public HttpMessageHandler? Handler
    {
        get => handler;
        set
        {
            handler = value;
            client = CreateClient();
        }
    }

    /// <param name="timeout">Seconds for the whole request and its response.</param>
    /// <param name="maxBytes">A longer response is an error.</param>
    /// <param name="headers">Additional headers. Headers with an empty value aren't sent.</param>
    public Task<WebResponse> Get(
        string url,
        double timeout = Timeout, int maxBytes = MaxBytes, CancellationToken cancel = default,
        IReadOnlyList<(string Name, string Value)>? headers = null) =>
        Send(HttpMethod.Get, url, static () => null, timeout, maxBytes, cancel, headers);

    /// <summary>Sends a form (application/x-www-form-urlencoded).</summary>
    public Task<WebResponse> Post(
        string url, IEnumerable<KeyValuePair<string, string>> form,
        double timeout = Timeout, int maxBytes = MaxBytes, CancellationToken cancel = default)
    {
        KeyValuePair<string, string>[] fields = [.. form];
        return Send(HttpMethod.Post, url, () => new FormUrlEncodedContent(fields), timeout, maxBytes, cancel);
    }

    /// <summary>Sends a form with files (multipart/form-data).</summary>
    public Task<WebResponse> PostFiles(
        string url, IEnumerable<KeyValuePair<string, string>> form, IEnumerable<WebFile> uploads,
        double timeout = Timeout, int maxBytes = MaxBytes, CancellationToken cancel = default)
    {
        KeyValuePair<string, string>[] fields = [.. form];
        WebFile[] files = [.. uploads];
        return Send(HttpMethod.Post, url, () => CreateMultipart(fields, files), timeout, maxBytes, cancel);
    }

    public void Dispose()
    {
        if (client.IsValueCreated)
            client.Value.Dispose();
    }

    static MultipartFormDataContent CreateMultipart(KeyValuePair<string, string>[] fields, WebFile[] files)
    {
        var content = new MultipartFormDataContent();
        foreach (var (name, value) in fields)
            content.Add(new StringContent(value), Quoted(name));
        foreach (var file in files)
        {
            var part = new ByteArrayContent(file.Bytes);
            part.Headers.ContentType = new(file.Type);
            content.Add(part, Quoted(file.Field), Quoted(file.Name));
        }
        return content;
    }

    static string Quoted(string name) => $"\"{name.Replace("\"", "%22").Replace("\r", "").Replace("\n", "")}\"";

    /// <summary>Everything runs on a worker thread, because preparing the first request takes tens of milliseconds.</summary>
    Task<WebResponse> Send(
        HttpMethod method, string url, Func<HttpContent?> createContent,
        double timeout, int maxBytes, CancellationToken cancel,
        IReadOnlyList<(string Name, string Value)>? headers = null)
    {
        if (!Uri.TryCreate(url, UriKind.Absolute, out var address) || address.Scheme is not ("http" or "https"))
            return Task.FromResult(new WebResponse(0, [], $"\"{url}\" is no web address."));

        var currentClient = client;
        return Task.Factory.StartNew(async () =>
        {
            using var cancelOrTimeout = CancellationTokenSource.CreateLinkedTokenSource(cancel);
            cancelOrTimeout.CancelAfter(TimeSpan.FromSeconds(timeout));
            var status = 0;
            // Status 302 means that a page has moved for now.
            // But many scripts send it after accepting a form, with the address of their response.
            var mayLeadToResponse = false;
            try
            {
                for (var redirectCount = 0; ; redirectCount++)
                {
                    using var request = new HttpRequestMessage(method, address) { Content = createContent() };
                    foreach (var (name, value) in headers ?? [])
                        if (value.Length > 0)
                            request.Headers.TryAddWithoutValidation(name, value);

                    using var response = await currentClient.Value.SendAsync(request, cancelOrTimeout.Token);
                    status = (int)response.StatusCode;
                    if (redirectCount < MaxRedirects && FindRedirect(address, response) is { } redirect)
                    {
                        // The form is sent again to the new address, which .NET's own redirection wouldn't do.
                        // But a script that redirects to itself already has the form.
                        if (status == 303
                            || status < 303 && request.Content?.Headers.ContentLength == 0
                            || status == 302 && IsSamePage(address, redirect))
                        {
                            method = HttpMethod.Get;
                            createContent = static () => null;
                        }
                        mayLeadToResponse |= status == 302;
                        address = redirect;
                        continue;
                    }
                    if (mayLeadToResponse && method == HttpMethod.Post && status is 404 or 405 or 501)
                    {
                        // The new address accepts no forms, so it is the script's response.
                        method = HttpMethod.Get;
                        createContent = static () => null;
                        continue;
                    }

                    var bytes = await ReadBody(response.Content, maxBytes, cancelOrTimeout.Token);
                    if (bytes == null)
                        return new WebResponse(status, [], $"The answer is longer than {maxBytes} bytes.");
                    var error = response.IsSuccessStatusCode ? null : $"The server answered {status}.";
                    return new WebResponse(status, bytes, error, response.Content.Headers.ContentType?.CharSet);
                }
            }
            catch (OperationCanceledException)
            {
                var error = cancel.IsCancellationRequested ? "The request was given up." : "The server took too long.";
                return new WebResponse(status, [], error);
            }
            catch (Exception e)
                when (e is HttpRequestException or IOException or InvalidDataException or InvalidOperationException or UriFormatException)
            {
                return new WebResponse(status, [], e.Message);
            }
        }, CancellationToken.None, TaskCreationOptions.DenyChildAttach, workers).Unwrap();
    }

    /// <summary>
    /// The address to which a response redirects. Null if there is none or if it isn't safe:
    /// from HTTPS to HTTP, from another computer to this one, or from a bare IP address to another host.
    /// </summary>
    static Uri? FindRedirect(Uri address, HttpResponseMessage response)
    {
        if ((int)response.StatusCode is not (301 or 302 or 303 or 307 or 308) || response.Headers.Location is not { } location)
            return null;
        if (!Uri.TryCreate(address, location, out var redirect))
            return null;

        var isAsSafe = redirect.Scheme == "https" || redirect.Scheme == "http" && address.Scheme == "http";
        if (!isAsSafe)
            return null;
        if (!IsThisComputer(address) && IsThisComputer(redirect))
            return null;
        return address.HostNameType == UriHostNameType.Dns || redirect.Host == address.Host ? redirect : null;
    }

    static bool IsThisComputer(Uri uri)
    {
        if (uri.IsLoopback)
            return true;
        if (!IPAddress.TryParse(uri.Host, out var address))
            return false;
        var unmapped = address.IsIPv4MappedToIPv6 ? address.MapToIPv4() : address;
        return IPAddress.IsLoopback(unmapped) || unmapped.Equals(IPAddress.Any) || unmapped.Equals(IPAddress.IPv6Any);
    }

    static bool IsSamePage(Uri one, Uri other) => one.GetLeftPart(UriPartial.Path) == other.GetLeftPart(UriPartial.Path);

    static async Task<byte[]?> ReadBody(HttpContent content, int maxBytes, CancellationToken cancel)
    {
        if (content.Headers.ContentLength > maxBytes)
            return null;
        await using var body = await content.ReadAsStreamAsync(cancel);
        var all = new MemoryStream();
        var buffer = new byte[16384];
        while (true)
        {
            var count = await body.ReadAsync(buffer, cancel);
            if (count <= 0)
                return all.ToArray();
            if (all.Length + count > maxBytes)
                return null;
            all.Write(buffer, 0, count);
        }
    }

    /// <summary>Creates the handler that sends requests through the network.</summary>
    public static HttpMessageHandler CreateHandler() =>
        new SocketsHttpHandler
        {
            AllowAutoRedirect = false,
            AutomaticDecompression = DecompressionMethods.All,
            ConnectTimeout = TimeSpan.FromSeconds(10),
            Proxy = new WebsiteProxy(),
        };

    Lazy<HttpMessageInvoker> CreateClient()
    {
        var chosenHandler = handler;
        return new(() => new HttpMessageInvoker(chosenHandler ?? CreateHandler(), disposeHandler: chosenHandler == null));
    }

    /// <summary>
    /// The system's proxy, but only for websites. HTTP servers with a bare IP address or a port,
    /// for example a friend's, are requested directly, because a proxy may not reach them.
    /// </summary>
    sealed class WebsiteProxy : IWebProxy
    {
        public ICredentials? Credentials
        {
            get => HttpClient.DefaultProxy.Credentials;
            set => throw new NotSupportedException();
        }

        public Uri? GetProxy(Uri destination) => HttpClient.DefaultProxy.GetProxy(destination);

        public bool IsBypassed(Uri host) =>
            host.Scheme == "http" && (host.HostNameType != UriHostNameType.Dns || !host.IsDefaultPort)
            || HttpClient.DefaultProxy.IsBypassed(host);
    }
}
