using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Tiles;

/// <summary>Short messages that the player can send.</summary>
sealed class RMMessageboard : Panel
{
    const int MessageCount = 10;
    static readonly string[] RegionsWithMessages = ["hk", "tw"];

    readonly UIGrid grid = new() { Anchor = Anchor.Bottom, Columns = 2, Gap = Theme.Gap4, CellSize = new Vector2(560, 84) };

    public RMMessageboard()
    {
        Active = false;
        var sheet = new SheetPanel("RM_Playing_btn_msg", 1300, 760) { Content = [grid] };
        sheet.CloseButton.Tapped = () => Active = false;
        Add(sheet);
    }

    /// <summary>Whether there are messages for the current region.</summary>
    public static bool HasMessages => RegionsWithMessages.Contains(user.regions.currentLocale);

    /// <param name="send">Called with the chosen message, after the panel has closed.</param>
    public void Init(Action<string> send)
    {
        grid.Clear();
        var region = user.regions.currentLocale;
        if (user.envars.d_rm_test_msg.TryGetValue(region, out var testMessages))
        {
            foreach (var text in testMessages)
                Add(new SoftButton { Label = { Text = text, AllowsTruncation = true } });
        }
        else if (HasMessages)
        {
            for (var i = 1; i <= MessageCount; i++)
                Add(new SoftButton($"rm_msg_{region}_{i}"));
        }

        void Add(SoftButton button)
        {
            button.FontSize = Theme.Body;
            button.Anchor = Anchor.FillMiddle;
            button.Tapped = () =>
            {
                Active = false;
                send(button.Label.Text);
            };
            grid.Add(button);
        }
    }
}
