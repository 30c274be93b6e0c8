using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Shell;

namespace Frolix.Games.Tiles;

/// <summary>Short things to say to the others.</summary>
sealed class RMMessageboard : Panel
{
    const int Messages = 10;
    static readonly string[] Regions = ["hk", "tw"];

    readonly UIGrid grid = new() { Anchor = Anchor.Bottom, Columns = 2, Gap = Theme.Gap4, Cell = new Vector2(560, 84) };

    public RMMessageboard(TopBar header)
    {
        Active = false;
        var sheet = new SheetPanel("RM_Playing_btn_msg", 1300, 760) { Content = [grid] };
        sheet.Close.Tapped = () => Active = false;
        Add(sheet);
        Add(new OwnsBack(header));
    }

    /// <summary>Other regions have no messages of their own.</summary>
    public static bool IsOffered => Regions.Contains(user.regions.currentLocale);

    /// <param name="say">Sends a message; closing is done here.</param>
    public void Init(Action<string> say)
    {
        grid.Clear();
        var region = user.regions.currentLocale;
        if (user.envars.d_rm_test_msg.TryGetValue(region, out var own))
        {
            foreach (var text in own)
                Add(new SoftButton { Label = { Text = text, MayBeCut = true } });
        }
        else if (IsOffered)
        {
            for (var i = 1; i <= Messages; i++)
                Add(new SoftButton($"rm_msg_{region}_{i}"));
        }

        void Add(SoftButton button)
        {
            button.FontSize = Theme.Body;
            button.Anchor = Anchor.FillMiddle;
            button.Tapped = () =>
            {
                Active = false;
                say(button.Label.Text);
            };
            grid.Add(button);
        }
    }
}
