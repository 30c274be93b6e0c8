using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Games.Werewolf;

/// <summary>Shows the roles in the game by side, and how the game is won. The player's own role is first.</summary>
public sealed class WolfDeckComponent : GenericMenuViewComponent
{
    Curtain go_parent = null!;
    Column heading = null!;
    DeckTable table = null!;
    Label lbl_title = null!, lbl_rules = null!;
    Button btn_close = null!, btn_back = null!;
    WolfDeckComponent_Card? self_item;

    public static WolfDeckComponent Instance => user.menu.Layer<WolfDeckComponent>();

    public bool IsOpen { get; private set; }

    static WolfRoom room => user.room;

    protected override bool HasDefaultMotion => false;

    protected override Widget Layout() => new Panel
    {
        Children =
        [
            go_parent = new Curtain
            {
                Active = false,
                Content =
                [
                    heading = new Column
                    {
                        Anchor = Anchor.FillTop, Gap = 0,
                        Children =
                        [
                            lbl_title = new Label { FontSize = Theme.H2, Heavy = true },
                            lbl_rules = new Label { FontSize = Theme.Lead, Colour = Theme.WhiteText2 },
                        ],
                    },
                    table = new DeckTable { Margin = new Edges(0, 164, 0, 148) },
                    new Row
                    {
                        Anchor = Anchor.Bottom, Gap = Theme.Gap4,
                        Children =
                        [
                            btn_back = new GhostButton("common_btn_back", "back") { Height = 112 },
                            btn_close = new Button(ButtonKind.Primary, "common_btn_close", takesBackKey: true)
                            {
                                Height = 112, Width = 430,
                            },
                        ],
                    },
                ],
            },
        ],
    };

    protected override void OnStep()
    {
        base.OnStep();
        // A toast replaces the heading, as on all screens.
        var step = Clocks.UnscaledDelta / Motion.Quick;
        heading.Alpha = Math.Clamp(Toast.IsShown ? 0 : 1, heading.Alpha - step, heading.Alpha + step);
    }

    /// <summary>Hides everything. Called by a screen that opens.</summary>
    public void Reset()
    {
        IsOpen = go_parent.Active = false;
        self_item = null;
    }

    /// <param name="onClose">Called by the main button. It must call <see cref="Hide"/>.</param>
    /// <param name="from">The place from which the player's own card flies here. Null if the card simply appears.</param>
    /// <param name="onBack">Called by a second button, which leads back. Null for no such button.</param>
    public void Show(Action onClose, CardAnimation? from, Action? onBack = null)
    {
        IsOpen = true;
        btn_close.Tapped = UnlessCardMoves(onClose);
        btn_back.Active = onBack != null;
        btn_back.Tapped = onBack == null ? null : UnlessCardMoves(onBack);
        InitDeck();
        go_parent.Open();
        user.frame.AddAnimation("deck_show", Motion.Move);

        if (from == null || self_item is not { } own)
            return;
        if (from.isShowing)
            own.card.Translate(from, own.card.job, true);
        else
            own.card.TranslateShow(from, own.card.job);

        static Action UnlessCardMoves(Action action) => () =>
        {
            if (!CardAnimation.IsAnyMoving)
                action();
        };
    }

    /// <summary>
    /// Closes the list and returns the player's own card, which can then fly to another place.
    /// Null if the player has no role.
    /// </summary>
    public CardAnimation? Hide()
    {
        IsOpen = false;
        go_parent.Close();
        user.frame.AddAnimation("deck_hide", Motion.Quick);
        return self_item?.card;
    }

    void InitDeck()
    {
        var settings = room.settings;
        var key = settings.game == Wolf.GameID.wolf ? "Wolf_Deck_title" : "Wolf_Deck_title_simple";
        var goal = user.loc(settings.b_killSide ? "wolf_txt_kill_side" : "wolf_txt_kill_all");
        var time = settings.speak_time == -1
            ? user.loc("Wolf_Deck_action_time_u")
            : user.loc("Wolf_Deck_action_time", settings.speak_time / 1000);
        // The first line of the text lists the roles, the second explains the rules.
        var title = user.loc(key, settings.wolves, settings.gods, settings.peasants, goal, time).Split('\n');
        lbl_title.Text = title[0];
        lbl_rules.Text = string.Join(" ", title.Skip(1));

        var cards = room.roomStatus.jobs ?? [];
        Wolf.JobID? own = room.d_playerInfos.TryGetValue(room.self_uid, out var info) ? info.job : null;
        self_item = own is { } job ? CreateCard(job, true) : null;
        var ownIsWolf = own is { } mine && Wolf.Helper.IsWolf(mine);
        table.Show(CreateCardsOfSide(true), CreateCardsOfSide(false));

        List<WolfDeckComponent_Card> CreateCardsOfSide(bool wolves) =>
        [
            .. self_item != null && ownIsWolf == wolves ? [self_item] : (WolfDeckComponent_Card[])[],
            .. cards.Distinct()
                .Where(j => j != own && Wolf.Helper.IsWolf(j) == wolves)
                .OrderBy(getOrder)
                .Select(j => CreateCard(j, false)),
        ];

        WolfDeckComponent_Card CreateCard(Wolf.JobID role, bool self)
        {
            WolfDeckComponent_Card card = null!;
            return card = new WolfDeckComponent_Card(role, self, cards.Count(c => c == role), () => CardOnClick(card));
        }
    }

    /// <summary>Roles without a power are last.</summary>
    static int getOrder(Wolf.JobID job) => job is Wolf.JobID.wolf or Wolf.JobID.peasant ? 99 : (int)job;

    static void CardOnClick(WolfDeckComponent_Card item)
    {
        if (!CardAnimation.IsAnyMoving)
            ((WolfCardComponent)user.menu.getComp(UIView.Wolf_Card)!).Show(item.card);
    }
}
