using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;
using Frolix.Wire;

namespace Frolix.Shell;

/// <summary>Volume, region, server and the feedback form. Opens above any screen.</summary>
public sealed class SettingsComponent : GenericMenuViewComponent
{
    const float PanelWidth = 1240, FeedbackHeight = 780;

    /// <summary>The title, the description of the region, the version and the space around them.</summary>
    const float HeightWithoutRows = 396;

    SheetPanel sheet = null!;
    SliderBar sld_bgm = null!, sld_sfx = null!;
    Column go_setting = null!;
    FeedbackForm go_mail = null!;
    SettingRow btn_locale = null!, go_server = null!, btn_mail = null!;
    Label lbl_version = null!, go_locale = null!;

    protected override Widget Layout()
    {
        sheet = new SheetPanel("Settings_title", PanelWidth, HeightWithoutRows)
        {
            Content =
            [
                go_setting = new Column
                {
                    Anchor = Anchor.FillTop, Y = -104,
                    Children =
                    [
                        new SettingRow("Settings_music", "music") { Control = sld_bgm = Volume("sld_bgm") },
                        new SettingRow("Settings_sounds", "sound") { Control = sld_sfx = Volume("sld_sfx") },
                        btn_locale = new SettingRow("Settings_region", "language")
                        {
                            Name = "btn_locale",
                            HasLine = false,
                            Tapped = () => user.menu.Settings_SetLocale(),
                        },
                        go_locale = new Label("Settings_region_desc")
                        {
                            Anchor = Anchor.FillMiddle, Margin = new(74, 0, 0, 28),
                            FontSize = Theme.Small, Colour = Theme.Ink2, Align = TextAlign.Left, MaxLines = 2,
                        },
                        go_server = new SettingRow("Settings_server", "online")
                        {
                            HasLine = false,
                            Label = { MaxLines = 2, AllowsTruncation = true },
                            Control = new SoftButton("Settings_btn_own_server")
                            {
                                Width = 330, Height = 72,
                                Tapped = UseDefaultServer,
                            },
                        },
                        btn_mail = new SettingRow("Settings_btn_mail", "mail")
                        {
                            Name = "btn_mail",
                            HasLine = false,
                            Tapped = OpenFeedbackForm,
                            Active = Servers.CanSendFeedback,
                        },
                    ],
                },
                go_mail = new FeedbackForm { Active = false },
                lbl_version = new Label { Anchor = Anchor.Bottom, FontSize = Theme.Small, Colour = Theme.Ink2 },
            ],
        };
        return sheet;

        static SliderBar Volume(string name) => new() { Name = name, Width = 620 };
    }

    protected override void addListeners()
    {
        base.addListeners();
        user.regions.OnUpdatedLocale += ShowRegion;
    }

    protected override void removeListeners()
    {
        base.removeListeners();
        user.regions.OnUpdatedLocale -= ShowRegion;
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        lbl_version.Text = "v" + ProgramVersion.Number;

        sld_bgm.Value = user.data.bgm;
        sld_sfx.Value = user.data.se;
        sld_bgm.Changed = volume => user.data.bgm = volume;
        sld_sfx.Changed = volume => user.data.se = volume;
        // The player should hear the new volume.
        sld_sfx.Settled = _ => GenericMenuViewBtn.PlayGenericSFX?.Invoke();

        ShowSettings();
        ShowRegion();
    }

    void ShowSettings()
    {
        go_setting.Active = lbl_version.Active = true;
        go_mail.Active = false;
        ShowServer();
        sheet.Key = "Settings_title";
        sheet.CloseButton.Icon = "close";
        sheet.CloseButton.Tapped = () => user.menu.Back();
    }

    /// <summary>Shows where new rooms are opened, if that isn't the default server.</summary>
    void ShowServer()
    {
        var next = user.serverFinder.ServerOverride?.Server;
        go_server.Active = next != null;
        go_server.Label.Arguments = [next == LocalServer.Address ? user.loc("Settings_server_here") : next];
        FitSheetToRows();
    }

    void FitSheetToRows()
    {
        if (!go_setting.Active)
            return;
        var rows = go_setting.Children.OfType<SettingRow>().Where(row => row.Active);
        sheet.SheetHeight = HeightWithoutRows + rows.Sum(row => row.Height);
    }

    /// <summary>Uses the default server for new rooms. The current room stays on its server.</summary>
    void UseDefaultServer()
    {
        if (user.room.HasLeft())
            user.room.Leave(); // A room may still be opening on the old server.
        ServerFinder.ChooseServer(null);
        ShowServer();
    }

    internal void OpenFeedbackForm()
    {
        sheet.SheetHeight = FeedbackHeight;
        go_setting.Active = lbl_version.Active = false;
        go_mail.Active = true;
        go_mail.Begin();
        sheet.Key = "Settings_mail_title";
        sheet.CloseButton.Icon = "back";
        sheet.CloseButton.Tapped = ShowSettings;
    }

    void ShowRegion()
    {
        btn_locale.Value.Key = "Setting_locale_" + user.regions.currentLocale;
        btn_locale.Active = go_locale.Active = user.regions.l_entries.Count > 1;
        FitSheetToRows();
    }
}
