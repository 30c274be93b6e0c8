using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The player's own card before the eyes, with what it can do. It lies over the choice of cards and over the running game;
/// the screen that opens it says what its main button does. The card itself comes from a place on that screen
/// and goes back to it, or to the roles in play.
/// </summary>
public sealed class WolfGetCardComponent : GenericMenuViewComponent
{
    Curtain go_card_desc = null!;
    RoleSheet sheet = null!;
    Button btn_close = null!, btn_card_list = null!, btn_note = null!;

    /// <summary>The card lies face down before the player.</summary>
    bool b_flipped_back;

    public static WolfGetCardComponent Instance => user.menu.Layer<WolfGetCardComponent>();

    public bool b_showing { get; private set; }

    /// <summary>The large card, from which others take it over: <c>place.TranslateHide(card_real_animation, job)</c>.</summary>
    public CardAnimation card_real_animation => sheet.Card;

    static WolfDeckComponent Deck => WolfDeckComponent.Instance;

    static Wolf.JobID Job => user.room.selfPlayerInfo.job;

    protected override bool HasDefaultMotion => false;

    protected override Widget Layout()
    {
        btn_close = new PrimaryButton("wolf_playing_return") { Height = 112, Width = 400 };
        btn_card_list = new GhostButton("Wolf_Choose_Card_btn_list", "draw-tile") { Height = 112, Tapped = OpenDeck };
        btn_note = new GhostButton("Wolf_Choose_Card_btn_note", "note") { Height = 112, Tapped = () => WolfNotebook.Instance.OpenNotes() };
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

    /// <summary>Hides the card, for a screen that begins.</summary>
    /// <param name="notes">The player stays with the card for the whole game, so that the screen's header must remain in reach.</param>
    public void Reset(bool notes)
    {
        b_showing = b_flipped_back = false;
        go_card_desc.Active = false;
        EnableNotes(notes);
    }

    /// <summary>With notes, the player also reaches the notebook from here, which other screens offer themselves.</summary>
    public void EnableNotes(bool notes)
    {
        btn_note.Active = notes;
        go_card_desc.CoversScreenBelow = !notes;
        WolfNotebook.Instance.Close();
    }

    /// <summary>What the main button says and does. While a card moves it does nothing.</summary>
    /// <param name="hasDeck">Whether the roles in play can be opened from here.</param>
    public void SetMainButton(string key, Action onTapped, bool hasDeck)
    {
        btn_close.Key = key;
        btn_close.Tapped = () =>
        {
            if (!CardAnimation.IsAnyMoving)
                onTapped();
        };
        btn_card_list.Active = hasDeck;
    }

    /// <summary>The card that the player has just taken comes from the table and is seen for the first time.</summary>
    public void FlipShow(CardAnimation from, Wolf.JobID job)
    {
        Open(job, CardAnimation.RevealTime);
        card_real_animation.Translate2Show(from, sheet.Waypoint, job);
        PlayFlipSound(.3);
    }

    /// <summary>The card lies there at once.</summary>
    public void Show(Wolf.JobID job)
    {
        Open(job, 0);
        card_real_animation.Init(job, true);
    }

    /// <summary>The card comes quickly from its place on the screen.</summary>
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

    /// <summary>Puts everything but the card away. Whoever takes the card over does so right after it.</summary>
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

    /// <summary>The card comes back from the roles in play as it lay here before.</summary>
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
