using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Services;

/// <summary>
/// A card for a player's profile: the name, and an animal, a photo from the camera or a picture from a file.
/// The card saves nothing itself. <see cref="BindUser"/> connects it to the user's profile.
/// </summary>
public sealed class ProfilePicSelector : PaperPanel
{
    const string FileTypes = "png jpg jpeg webp bmp gif";

    /// <summary>Enough for the largest photos from phones. Photos of other players have a lower limit.</summary>
    const int MaxFilePixels = 210_000_000;

    public const int MaxNameLength = 16;

    readonly bool isWide;
    readonly Avatar picture;
    readonly InputField input_player = new("Profile_name_hint") { Anchor = Anchor.FillMiddle, MaxLength = MaxNameLength };
    readonly KindTile btn_icon = new("head", "Profile_btn_icon");
    readonly KindTile btn_cam = new("camera", "Profile_btn_cam") { Active = false };
    readonly KindTile btn_crop = new("image", "Profile_btn_crop");

    Func<string> getName = () => "";
    Func<int> getType = () => 0;
    Func<Vector3> getIcon = () => Vector3.Zero;
    Func<SKImage?> getTex = () => null;
    Func<bool> getIsTexFromCrop = () => false;
    Action<string>? onNameChange;
    Action<SKImage>? onUseCam, onUseCrop;
    Action<int, int, int>? onUseIcon;
    bool b_inited;

    /// <summary>The page that was last opened to change the picture.</summary>
    ProfilePage? openedPage;

    /// <param name="isWide">Whether the picture is beside the name and the buttons, and not above them.</param>
    public ProfilePicSelector(bool isWide = false)
    {
        this.isWide = isWide;
        picture = new Avatar(700)
        {
            Radius = Theme.PanelRadius - 4,
            Components = [new UIButtonColors { onClick = [new(Edit)] }],
        };
        picture.Add(new IconButton("pencil", ButtonKind.Paper, 84)
        {
            Anchor = Anchor.BottomRight, X = 12, Y = -12,
            Tapped = Edit,
        });

        var kinds = new Row { Anchor = Anchor.FillMiddle, Gap = Theme.Gap3, Children = [btn_icon, btn_cam, btn_crop] };
        Add(isWide
            ? new Row
            {
                Gap = 56,
                Children =
                [
                    picture,
                    new Column { Width = 860, Gap = 48, Children = [CreateText("Profile_desc"), input_player, kinds] },
                ],
            }
            : new Column { Anchor = Anchor.FillMiddle, Gap = Theme.Gap4, Children = [picture, input_player, kinds] });

        btn_icon.Tapped = IconOn;
        btn_cam.Tapped = LiveOn;
        btn_crop.Tapped = CropOn;
        input_player.Changed = name => onNameChange?.Invoke(name);
        Add(new CameraFinder(btn_cam));
    }

    /// <summary>A picture above the name and the buttons fills the remaining space.</summary>
    protected override void OnSizeChanged()
    {
        if (!isWide)
            picture.Width = picture.Height = Math.Min(Size.X - 104, Size.Y - 372);
    }

    /// <summary>Sets the callbacks for changes. The pictures are square, and the receiver must dispose them.</summary>
    public void InitCallbacks(
        Action<string> onNameChange, Action<SKImage> onUseCam, Action<SKImage> onUseCrop, Action<int, int, int> onUseIcon)
    {
        this.onNameChange = onNameChange;
        this.onUseCam = onUseCam;
        this.onUseCrop = onUseCrop;
        this.onUseIcon = onUseIcon;
    }

    /// <summary>Sets the functions that return the current values, and shows the values.</summary>
    /// <param name="getType">0 for an animal, 1 for a photo.</param>
    /// <param name="getTex">The photo. The card doesn't dispose it.</param>
    public void Init(
        Func<string> getName, Func<int> getType, Func<Vector3> getIcon,
        Func<SKImage?> getTex, Func<bool> getIsTexFromCrop)
    {
        this.getName = getName;
        this.getType = getType;
        this.getIcon = getIcon;
        this.getTex = getTex;
        this.getIsTexFromCrop = getIsTexFromCrop;
        b_inited = true;

        // The user may have followed an invitation while a page was open.
        if (openedPage is { IsDestroyed: false })
            openedPage.Close();
        Refresh();
    }

    /// <summary>Shows the current values.</summary>
    public void Reinit()
    {
        if (b_inited)
            Refresh();
    }

    /// <summary>Shows the user's profile, and saves changes to it.</summary>
    public void BindUser()
    {
        var data = user.data;
        InitCallbacks(
            name => data.profileName = name,
            photo => SavePhoto(photo, fromFile: false),
            photo => SavePhoto(photo, fromFile: true),
            (head, body, ground) =>
            {
                data.profilePicIcon = new Vector3(head, body, ground);
                data.profilePicType = 0;
            });
        data.CreateRandomProfile();

        SKImage? own = null;
        Init(
            () => data.profileName,
            () => data.profilePicType,
            () => data.profilePicIcon,
            () =>
            {
                own?.Dispose();
                return own = data.LoadProfilePic();
            },
            () => data.profilePicFromCrop);

        void SavePhoto(SKImage photo, bool fromFile)
        {
            using (photo)
                if (!data.SaveProfilePic(photo))
                {
                    Toast.Show("Profile_not_saved");
                    return;
                }
            data.profilePicType = 1;
            data.profilePicFromCrop = fromFile;
        }
    }

    /// <summary>Empty if the player hasn't entered a name.</summary>
    public string PlayerName
    {
        get => input_player.Text.Trim();
        set
        {
            input_player.Text = value;
            onNameChange?.Invoke(value);
        }
    }

    /// <summary>Whether the player has entered a name. If not, shows a message and focuses the field.</summary>
    public bool AskForName()
    {
        if (PlayerName.Length > 0)
            return true;
        Motion.Shake(input_player);
        Toast.Show("Profile_name_missing");
        input_player.Focus();
        return false;
    }

    AvatarLook Look
    {
        get
        {
            var icon = getIcon();
            return new AvatarLook((int)icon.X, (int)icon.Y, (int)icon.Z);
        }
    }

    void Refresh()
    {
        // The default name isn't shown, so that the player enters a real one.
        if (!input_player.IsFocused)
        {
            var name = getName();
            input_player.Text = name == user.loc("default_player") ? "" : name;
        }

        var isPhoto = getType() != 0;
        picture.Photo = null;
        picture.Photo = isPhoto ? getTex() : null;
        picture.Look = Look;

        btn_icon.IsSelected = !isPhoto;
        btn_cam.IsSelected = isPhoto && !getIsTexFromCrop();
        btn_crop.IsSelected = isPhoto && getIsTexFromCrop();
    }

    void Edit()
    {
        if (getType() == 0)
            IconOn();
        else if (getIsTexFromCrop() || !btn_cam.Active)
            CropOn();
        else
            LiveOn();
    }

    void IconOn() => OpenPage(new IconPage(Look, look =>
    {
        onUseIcon?.Invoke(look.Head, look.Body, look.Back);
        Refresh();
    }));

    void LiveOn() => OpenPage(new CameraPage(shot =>
    {
        using (shot)
            UsePhoto(onUseCam, JUtils.ResampleAndCrop(shot, UserDataController.kProfilePicSize, UserDataController.kProfilePicSize));
    }));

    void OpenPage(ProfilePage page) => (openedPage = page).Open(this);

    async void CropOn()
    {
        var path = await Platform.Current.FileDialogs.ChooseFile(user.loc("Profile_btn_crop"), FileTypes.Split(' '));
        if (path == null)
            Toast.Show("Profile_no_files");
        if (string.IsNullOrEmpty(path) || IsDestroyed)
            return;

        if (await Platform.Current.RunInBackground(() => LoadPicture(path)) is not { } chosen)
        {
            Toast.Show("Profile_no_picture");
            return;
        }

        if (IsActive)
            OpenPage(new CropPage(chosen, path, cropped => UsePhoto(onUseCrop, cropped)));
        else
            chosen.Dispose();
    }

    static SKImage? LoadPicture(string path)
    {
        try
        {
            return PictureFile.Decode(File.ReadAllBytes(path), 2400, MaxFilePixels);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // The path isn't logged, because photos are often named after a person.
            Log.Warning($"The chosen photo can't be read: {e.GetType().Name}");
            return null;
        }
    }

    void UsePhoto(Action<SKImage>? callback, SKImage photo)
    {
        callback?.Invoke(photo);
        Refresh();
    }

    static Label CreateText(string key) => new(key)
    {
        FontSize = Theme.Lead, Colour = Theme.Ink2, MaxLines = 2, Align = TextAlign.Left,
        Anchor = Anchor.FillMiddle,
    };

    /// <summary>Shows the button when a camera has been found. The search may take a while.</summary>
    sealed class CameraFinder(Widget button) : Component
    {
        protected override void OnStart() => Find().Forget();

        async Task Find() => button.Active = await Platform.Current.Camera.IsAvailable();
    }
}

/// <summary>The button for one kind of picture.</summary>
sealed class KindTile : Pressable
{
    readonly string icon;
    readonly Label label;
    bool isSelected;

    public KindTile(string icon, string key)
    {
        this.icon = icon;
        Height = 128;
        Grow = 1;
        Add(label = new Label(key)
        {
            FontSize = Theme.Small, Colour = Theme.Ink,
            Anchor = Anchor.FillBottom, Margin = new Edges(8, 0), Y = 14,
        });
    }

    public bool IsSelected
    {
        get => isSelected;
        set
        {
            SetAndRedraw(ref isSelected, value);
            label.Heavy = value;
        }
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        if (isSelected)
            p.Box(-6, -6, Size.X + 12, Size.Y + 12, Theme.FieldRadius + 6, Theme.Yolk);
        var ground = isSelected ? hue.Tint : Theme.Paper2;
        p.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, Colours.Mix(ground, Theme.Ink, .12f * PressProgress + .05f * HoverProgress));
        p.Icon(icon, Size.X / 2, 46, 56, hue.Field);
        DrawFocus(p, Theme.FieldRadius);
    }
}
