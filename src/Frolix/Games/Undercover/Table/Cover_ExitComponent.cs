using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Undercover;

/// <summary>Asks before a running game is ended.</summary>
public sealed class Cover_ExitComponent : GenericMenuViewComponent
{
    protected override Widget Layout() => new Panel
    {
        Children =
        [
            new DialogPanel("Cover_Exit_title")
            {
                Message = { Key = "Cover_Exit_desc" },
                Buttons =
                [
                    new SoftButton("common_btn_leave", "leave") { Type = nameof(UIBtn.Cover_Exit_Confirm) },
                    new Button(ButtonKind.Primary, "common_btn_stay", takesBackKey: true) { Type = nameof(UIBtn.Cover_Exit_Cancel) },
                ],
            },
        ],
    };
}
