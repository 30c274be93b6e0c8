using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

var platform = new Platform(TimeProvider.System, "/tmp/frolix-data");
using (platform.Enter())
{
    platform.Scene.Root.Add(new Box { Anchor = Anchor.Fill, Colour = Colours.Rgb(0x0E5C66) });
    platform.Scene.Root.Add(new Sprite("ui/logo") { Width = 1000, Anchor = Anchor.Top, Y = -100 });
    platform.Scene.Root.Add(new Row { Anchor = Anchor.Bottom, Y = 100, Gap = 28, Children = [.. new[] { "werewolf", "draw", "code" }.Select(g => (SceneObject)new Box { Width = 320, Height = 240, Radius = 32, Ledge = 10, LedgeColour = SKColors.Black, Colour = SKColors.White, Children = [new Sprite("game/" + g) { Width = 300 }, new Label { Text = g + " 狼人", FontSize = 44, Heavy = true, Colour = SKColors.Black, Anchor = Anchor.Bottom }] })] });
}
if (args.Contains("--png"))
{
    platform.Frame();
    using var surface = SKSurface.Create(new SKImageInfo(1920, 1080));
    using var _ = platform.Enter();
    new SceneRenderer().Draw(platform.Scene, surface.Canvas, 1920, 1080);
    using var data = surface.Snapshot().Encode(SKEncodedImageFormat.Png, 90);
    File.WriteAllBytes("/tmp/a.png", data.ToArray());
    return;
}
using (platform.Enter())
{
    using var window = new AppWindow(platform, new WindowOptions("Frolix"));
    window.FirstShown = () => { Console.WriteLine($"first {(Clocks.UtcNow - System.Diagnostics.Process.GetCurrentProcess().StartTime.ToUniversalTime()).TotalMilliseconds} gl {window.UsesOpenGl}"); };
    window.Run();
}
