using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Charades;

/// <summary>The film of a round: its first frame, and buttons to play, save and share it.</summary>
sealed class FilmPanel : Panel
{
    const float ButtonsHeight = 84, NoteHeight = 56;

    readonly Texture tex_replay = new() { Anchor = Anchor.Fill, Radius = Theme.FieldRadius };
    readonly IconButton btn_replay = new("play", ButtonKind.Primary, 120) { Name = "btn_replay", Anchor = Anchor.Centre };
    readonly SoftButton btn_download = new("common_btn_save", "save") { Name = "btn_download", Grow = 1 };
    readonly SoftButton btn_share = new("common_btn_share", "share") { Name = "btn_share", Grow = 1 };
    readonly Label lbl_download = new()
    {
        FontSize = Theme.MinFontSize, Colour = Theme.Ink2,
        Anchor = Anchor.FillBottom, Height = NoteHeight, Y = -14,
        MaxLines = 2, LineHeight = 1.15f,
    };
    readonly Label lbl_lost = new()
    {
        FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink2, MaxLines = 3,
        Anchor = Anchor.FillMiddle,
    };
    readonly Panel screen;
    readonly Widget go_film, go_lost;

    public FilmPanel()
    {
        btn_replay.Tapped = () =>
        {
            user.audio.bgm_rolloff = 0;
            Film.PlayVideo();
        };
        btn_download.Tapped = () => Save(_ => { });
        btn_share.Tapped = Share;

        Add(screen = new Panel
        {
            Children =
            [
                new Box { Anchor = Anchor.Fill, Colour = Theme.Paper2, Radius = Theme.FieldRadius },
                go_lost = new Column
                {
                    Anchor = Anchor.FillMiddle, Margin = new Edges(40, 0), Gap = Theme.Gap4,
                    Children = [new Icon("camera", 120) { Colour = Theme.Ink2 }, lbl_lost],
                },
                tex_replay,
                btn_replay,
            ],
        });
        Add(go_film = new Row
        {
            Anchor = Anchor.FillBottom, Y = NoteHeight, Height = ButtonsHeight + Theme.LedgeHeight, Gap = Theme.Gap3,
            Children = [btn_download, btn_share],
        });
        Add(lbl_download);
    }

    static ReplayController Film => ReplayController.Instance;

    /// <summary>Shows the last film. Its buttons are enabled once its file is complete.</summary>
    public void Refresh()
    {
        lbl_download.Text = "";
        btn_replay.Active = go_film.Active = !Film.IsLost;
        screen.Margin = new Edges(0, 0, 0, Film.IsLost ? 0 : ButtonsHeight + NoteHeight + Theme.Gap4);
        go_lost.Active = Film.IsLost;
        lbl_lost.Key = Film.tex_screenshot == null ? "Guess_Result_no_picture" : "Guess_Result_save_fail";
        tex_replay.Image = Film.IsLost ? null : Film.tex_screenshot;
        btn_replay.Enabled = btn_download.Enabled = btn_share.Enabled = Film.filepath != null;
    }

    /// <summary>Turns the music on again when the players leave the result, unless the next round is filmed too.</summary>
    public static void RestoreMusic()
    {
        if (!Film.IsPrepared)
            user.audio.bgm_rolloff = 1;
    }

    /// <summary>Removes the picture, because the next recording disposes it.</summary>
    public void ReleasePicture() => tex_replay.Image = null;

    /// <summary>Copies the film into the user's film folder and shows whether that worked.</summary>
    /// <param name="onDone">Called with whether the film is saved.</param>
    public void Save(Action<bool> onDone)
    {
        if (!Film.IsUnsaved)
            onDone(true);
        else
            PermissionChecker.Grant(() => ShowResult(Film.Save() != null), () => ShowResult(false));

        void ShowResult(bool isSaved)
        {
            lbl_download.Arguments = [Albums.ShortPathOf(Platform.Current.Albums.Films)];
            lbl_download.Key = isSaved ? "Guess_Result_save_ok" : "Guess_Result_save_fail";
            onDone(isSaved);
        }
    }

    /// <summary>Opens the folder with the film. The user can drag the file from the folder into any chat.</summary>
    void Share() => Save(static isSaved =>
    {
        if (isSaved)
            Platform.Current.OpenAddress(new Uri(Platform.Current.Albums.Films).AbsoluteUri);
    });
}
