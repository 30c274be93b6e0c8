using System.Diagnostics;
using System.Net;
using Frolix.Engine;
using Frolix.Services;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Benchmarks;

/// <summary>
/// Measures how long the app needs to save a finished game of six players with photos. It can draw no frame meanwhile.
/// </summary>
static class GameEndBenchmarks
{
    public static IAsyncEnumerable<Result> RunAsync() => Measure().ToAsyncEnumerable();

    static List<Result> Measure()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "RM_Playing/result-6-players" });
        stage.Run(3);
        using var _ = stage.Platform.Enter();
        stage.Platform.Web.Handler = new PhotoServer();
        foreach (var player in user.room.d_players.Values)
        {
            player.profile_type = 1;
            ProfileController.Instance.DownloadProfilePic(player.uid!, "127.0.0.1:1", (_, _) => { }, cached: false).Forget();
        }
        stage.Run(1);
        if (user.room.d_players.Keys.Any(uid => ProfileController.Instance.GetProfilePic(uid) == null))
            throw new InvalidOperationException("The photos haven't arrived.");

        List<Result> results = [];
        for (var i = 0; i < 3; i++)
        {
            var start = Stopwatch.GetTimestamp();
            user.data.CreateHistoryEntryFromRoom();
            results.Add(new($"game_end_{i + 1}", Stopwatch.GetElapsedTime(start).TotalMilliseconds, "ms"));
            stage.Run(1);
        }
        return results;
    }

    sealed class PhotoServer : HttpMessageHandler
    {
        readonly byte[] photo = CreatePhoto();

        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel) =>
            Task.FromResult(new HttpResponseMessage(HttpStatusCode.OK) { Content = new ByteArrayContent(photo) });

        static byte[] CreatePhoto()
        {
            using var surface = SKSurface.Create(new SKImageInfo(256, 256));
            using var paint = new SKPaint { Shader = SKShader.CreatePerlinNoiseTurbulence(.05f, .05f, 4, 1) };
            surface.Canvas.DrawPaint(paint);
            using var image = surface.Snapshot();
            using var webp = image.Encode(SKEncodedImageFormat.Webp, 50);
            return webp.ToArray();
        }
    }
}
