using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Shows the player's own card large, with its description, above the choice of cards or above the running game.
/// The screen below sets the main button.
/// The card flies here from its place on that screen, and then back, or on to the list of roles in the game.
/// </summary>
public sealed class WolfGetCardComponent : GenericMenuViewComponent
{
    Curtain go_card_desc = null!;
    RoleSheet sheet = null!;
    Button btn_close = null!, btn_card_list = null!, btn_note = null!;

    /// <summary>Whether the card is face down.</summary>
    bool b_flipped_back;

    public static WolfGetCardComponent Instance => user.menu.Layer<WolfGetCardComponent>();

    public bool b_showing { get; private set; }

    /// <summary>The large card. It can fly to another place: <c>place.TranslateHide(card_real_animation, job)</c>.</summary>
    public CardAnimation card_real_animation => sheet.Card;

    static WolfDeckComponent Deck => WolfDeckComponent.Instance;

    static Wolf.JobID Job => user.room.selfPlayerInfo.job;

    protected override bool HasDefaultMotion => false;

    protected override Widget Layout()
    {
        btn_close = new PrimaryButton("wolf_playing_return") { Height = 112, Width = 360 };
        btn_card_list = new GhostButton("Wolf_Choose_Card_btn_list", "draw-tile") { Height = 112, Tapped = OpenDeck };
        btn_note = new GhostButton("Wolf_Choose_Card_btn_note", "note")
        {
            Height = 112,
            Tapped = () => WolfNotebook.Instance.OpenNotes(),
        };
        return new Panel
        {
            Children =
            [
                go_card_desc = new Curtain
                {
                    Active = false,
                    Content = [sheet = new RoleSheet(btn_close, btn_card_list, btn_note)],
                },
            ],
        };
    }

    /// <summary>Hides the card. Called by a screen that opens.</summary>
    /// <param name="notes">
    /// Whether the player stays here with the card for the whole game.
    /// Then the screen's header stays visible, and a button opens the notebook.
    /// </param>
    public void Reset(bool notes)
    {
        b_showing = b_flipped_back = false;
        go_card_desc.Active = false;
        EnableNotes(notes);
    }

    /// <summary>Shows or hides the button for the notebook. The round table has a separate one.</summary>
    public void EnableNotes(bool notes)
    {
        btn_note.Active = notes;
        go_card_desc.CoversScreenBelow = !notes;
        WolfNotebook.Instance.Close();
    }

    /// <summary>Sets the text and the action of the main button. The button does nothing while a card moves.</summary>
    /// <param name="hasDeck">
    /// Whether another button opens the list of roles in the game.
    /// A tap on the card then does the same as the main button.
    /// </param>
    public void SetMainButton(string key, Action onTapped, bool hasDeck)
    {
        btn_close.Key = key;
        btn_close.Tapped = () =>
        {
            if (!CardAnimation.IsAnyMoving)
                onTapped();
        };
        card_real_animation.Picked = hasDeck ? btn_close.Tapped : null;
        btn_card_list.Active = hasDeck;
    }

    /// <summary>The card that the player has just taken flies here from the table and turns face up.</summary>
    public void FlipShow(CardAnimation from, Wolf.JobID job)
    {
        Open(job, CardAnimation.RevealTime);
        card_real_animation.Translate2Show(from, sheet.Waypoint, job);
        PlayFlipSound(.3);
    }

    /// <summary>Shows the card without a flight.</summary>
    public void Show(Wolf.JobID job)
    {
        Open(job, 0);
        card_real_animation.Init(job, true);
    }

    /// <summary>The card flies here from its place on the screen and turns face up.</summary>
    public void FlipShowFast(CardAnimation from, Wolf.JobID job)
    {
        Open(job, CardAnimation.FlightTime / 2);
        card_real_animation.TranslateShow(from, job);
        PlayFlipSound(.2);
    }

    public void FlipFront(Wolf.JobID job, bool instant)
    {
        b_flipped_back = false;
        sheet.ShowRole(job, instant ? 0 : CardAnimation.FlightTime / 2);
        if (instant)
            card_real_animation.Init(job, true);
        else
            card_real_animation.Show(job);
    }

    public void FlipBack(Wolf.JobID job, bool instant)
    {
        b_flipped_back = true;
        sheet.HideRole();
        if (instant)
            card_real_animation.Init(job, false);
        else
            card_real_animation.Hide(job);
    }

    public void FlipToggle()
    {
        user.frame.AddAnimation("card_flip2", 1);
        PlayFlipSound(.2);
        if (b_flipped_back)
            FlipFront(Job, false);
        else
            FlipBack(Job, false);
    }

    /// <summary>Hides everything but the card. The caller must then let the card fly to another place.</summary>
    public void FlipHide()
    {
        b_showing = false;
        go_card_desc.Close();
    }

    void Open(Wolf.JobID job, float delay)
    {
        b_showing = true;
        b_flipped_back = false;
        go_card_desc.Open();
        sheet.ShowRoleAndButtons(job, delay);
    }

    void OpenDeck()
    {
        if (CardAnimation.IsAnyMoving)
            return;
        FlipHide();
        Deck.Show(CloseDeck, card_real_animation);
    }

    void CloseDeck()
    {
        if (user.room.settings.game == Wolf.GameID.wolf)
            (user.menu.getComp(UIView.Wolf_Playing) as IOwnCardTable)?.HideCardFromDeck();
        else if (Deck.Hide() is { } from)
            ReturnFromDeck(from);
    }

    /// <summary>The card returns from the list of roles, face up or face down as before.</summary>
    void ReturnFromDeck(CardAnimation from)
    {
        var wasFaceDown = b_flipped_back;
        Open(from.job, 0);
        b_flipped_back = wasFaceDown;
        if (wasFaceDown)
        {
            sheet.HideRole();
            card_real_animation.TranslateHide(from, from.job);
        }
        else
        {
            card_real_animation.Translate(from, from.job, true);
        }
    }

    static void PlayFlipSound(double delay) => new Sequence().Wait(delay).Call(() => AudioSet.playSFX("card_flip"));
}
