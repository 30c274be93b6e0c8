using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>The number of undercover players, whether there is a blank, and how many civilians are left.</summary>
sealed class RoleCounts : LinearLayout
{
    public const float PanelHeight = 342;

    readonly Label lbl_normal = new(), lbl_under = new(), lbl_white = new();
    readonly IconButton btn_minus = new("minus", ButtonKind.Soft, 100);
    readonly IconButton btn_add = new("plus", ButtonKind.Soft, 100);
    readonly Toggle btn_white = new();
    int total, under, white;

    /// <param name="onChanged">Receives the new numbers of undercover players and blanks.</param>
    public RoleCounts(Action<int, int> onChanged) : base(isHorizontal: true)
    {
        Anchor = Anchor.FillBottom;
        Height = PanelHeight;
        Gap = Theme.PanelGap;

        btn_add.Tapped = () => onChanged(Math.Min(under + 1, MaxUndercover), white);
        btn_minus.Tapped = () => onChanged(Math.Max(under - 1, MinUndercover), white);
        // The blank replaces an undercover player.
        btn_white.Tapped = () => onChanged(under + (white == 0 ? -1 : 1), 1 - white);
        Info.Buttons[0].Tapped = Info.Close;

        Add(new RolePanel(CoverGame.Role.Normal, "Cover_Settings_normal", lbl_normal));
        Add(new RolePanel(CoverGame.Role.Cover, "Cover_Settings_under", lbl_under, btn_minus, btn_add));
        Add(new RolePanel(
            CoverGame.Role.White, "Cover_Settings_white", lbl_white,
            new IconButton("help", ButtonKind.Soft) { Tapped = () => Info.Active = true },
            btn_white));
    }

    /// <summary>Explains the blank. The screen adds this dialog, because it covers the whole screen.</summary>
    public DialogPanel Info { get; } = new("Cover_Settings_white")
    {
        Active = false,
        Message = { Key = "Cover_Settings_white_info" },
        Buttons = [new Button(ButtonKind.Primary, "common_btn_close", takesBackKey: true)],
    };

    int MaxUndercover => CoverGame.MaxUndercoverFor(total) - white;

    /// <summary>With a blank, no undercover player is necessary.</summary>
    int MinUndercover => 1 - white;

    /// <param name="crew">The animals that hold up the signs of the roles.</param>
    public void Show(int total, int under, int white, CrewRow crew, bool atOnce, bool canChange = true)
    {
        this.total = total;
        this.under = under;
        this.white = white;

        var normal = Math.Max(0, total - under - white);
        lbl_normal.Text = normal.ToString(CultureInfo.InvariantCulture);
        lbl_under.Text = under.ToString(CultureInfo.InvariantCulture);
        lbl_white.Text = white.ToString(CultureInfo.InvariantCulture);

        btn_minus.Active = btn_add.Active = btn_white.Active = canChange;
        btn_minus.Visible = under > MinUndercover;
        btn_add.Visible = under < MaxUndercover;
        btn_white.IsOn = white > 0;

        crew.Show([.. Enumerable.Range(0, normal + under + white).Select(i => CreateMember(i, RoleAt(i)))], atOnce);

        CoverGame.Role RoleAt(int i) =>
            i < normal ? CoverGame.Role.Normal
            : i < normal + under ? CoverGame.Role.Cover
            : CoverGame.Role.White;
    }

    static CrewMember CreateMember(int i, CoverGame.Role role) => new(
        new AvatarLook(i * 7 % AvatarLook.Heads.Count, i * 5 % AvatarLook.Bodies.Count, 0),
        Sign: RoleSign.IconOf(role),
        SignColour: RoleSign.ColourOf(role));
}
