using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Online;

/// <summary>"Play again" at the end of a game: leads to the lobby, where the player need not say so once more.</summary>
sealed class AgainButton : Button
{
    public AgainButton(Action toLobby) : base(ButtonKind.Primary, "common_btn_again", "play")
    {
        Height = 112;
        Tapped = () =>
        {
            BeReady();
            toLobby();
        };
        Add(new LateTap());
    }

    static void BeReady()
    {
        var room = user.room;
        if (!room.connected || room.HasLeft() || room.selfPlayer.ready)
            return;
        room.selfPlayer.ready = true;
        room.UploadPlayer(room.selfPlayer);
    }

    /// <summary>
    /// The host may take everybody to the lobby while a finger is on its way to the button.
    /// Its place still answers for a moment.
    /// </summary>
    sealed class LateTap : Component
    {
        const double Reaction = .5;

        protected override void OnStart()
        {
            if (((AgainButton)Object).Btn.comp_belong is { } screen)
                screen.OnBeginHiding += _ => Stay();
        }

        void Stay()
        {
            if (!Object.IsActive
                || user.room.HasLeft()
                || user.room.roomStatus.status != Wolf.StatusID.waiting
                || user.room.selfPlayer.ready)
            {
                return;
            }

            var button = (Widget)Object;
            if (Platform.Current.Input.IsTouching(button))
            {
                BeReady();
                return;
            }

            var at = button.WorldPosition;
            var place = new Widget
            {
                Anchor = Anchor.Centre,
                X = at.X, Y = at.Y, Width = button.Size.X, Height = button.Size.Y,
                Touchable = true, Pressed = _ => BeReady(),
            };
            Platform.Current.Scene.Root.Add(place);
            new Sequence(place, unscaled: true).Wait(Reaction).Call(place.Destroy);
        }
    }
}
