using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Online;

/// <summary>The button to play again at the end of a game. Takes the player to the lobby and marks them as ready.</summary>
sealed class PlayAgainButton : Button
{
    public PlayAgainButton(Action goToLobby) : base(ButtonKind.Primary, "common_btn_again", "play")
    {
        Height = 112;
        Tapped = () =>
        {
            SetReady();
            goToLobby();
        };
        Add(new LateTap());
    }

    static void SetReady()
    {
        var room = user.room;
        if (!room.connected || room.HasLeft() || room.selfPlayer.ready)
            return;
        room.selfPlayer.ready = true;
        room.UploadPlayer(room.selfPlayer);
    }

    /// <summary>
    /// The host may take everybody to the lobby just before a player taps this button.
    /// For a moment, the button's place still accepts the tap.
    /// </summary>
    sealed class LateTap : Component
    {
        const double ReactionTime = .5;

        protected override void OnStart()
        {
            if (((PlayAgainButton)Object).Btn.comp_belong is { } screen)
                screen.OnBeginHiding += _ => AcceptLateTap();
        }

        void AcceptLateTap()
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
                SetReady();
                return;
            }

            var position = button.WorldPosition;
            var tapArea = new Widget
            {
                Anchor = Anchor.Centre,
                X = position.X, Y = position.Y, Width = button.Size.X, Height = button.Size.Y,
                Touchable = true, Pressed = _ => SetReady(),
                // In the lobby, "Not yet" is at the same place.
                Tapped = () => Platform.Current.Input.IgnoreRepeatedTap(),
            };
            Platform.Current.Scene.Root.Add(tapArea);
            new Sequence(tapArea, unscaled: true).Wait(ReactionTime).Call(tapArea.Destroy);
        }
    }
}
