using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Voice;

/// <summary>The members of the voice room: who talks, what each of them plays, and how loud they are on this device.</summary>
sealed class RemoteLobbyComponent : StagePanel
{
    const float SideWidth = 584, ContentHeight = 822, FreeHeight = 170;

    readonly CodePanel lbl_room;
    readonly Label lbl_man;
    readonly Chip go_deaf;
    readonly RemoteLobbyItem player_self;
    readonly Toggle btn_mute, btn_ls;
    readonly ScrollView list;
    readonly Column grid_player_waiting;
    readonly FreeSeat freeSeat;
    readonly InvitePanel go_invite;
    readonly DialogPanel go_leave;
    readonly Dictionary<string, RemoteLobbyItem> d_player_waiting = [];

    /// <summary>The game rooms in which a member or this player has already been.</summary>
    HashSet<string> knownGameRooms = [];
    double openedAt;

    public RemoteLobbyComponent()
    {
        Glow = new(262, 600);
        Top = new TopBar("Remote_Menu_title") { BackTapped = () => user.remote_menu.Close() };
        Content =
        [
            lbl_room = new CodePanel(Invite, () => go_invite!.Copy(RemoteMenu.Online, room))
            {
                Anchor = Anchor.TopLeft, Width = SideWidth,
            },
            new PaperPanel
            {
                Anchor = Anchor.TopLeft, Y = -CodePanel.PanelHeight - Theme.Gap5,
                Width = SideWidth, Height = ContentHeight - CodePanel.PanelHeight - Theme.Gap5,
                Padding = new(32, 24),
                Children =
                [
                    new Column
                    {
                        Anchor = Anchor.FillMiddle,
                        Children =
                        [
                            player_self = new RemoteLobbyItem(isMe: true),
                            new SettingRow("Remote_Lobby_btn_mute", "mic-off")
                            {
                                Control = btn_mute = new Toggle { Changed = b => room.remoteManager.SelfMute(b) },
                            },
                            new SettingRow("Remote_Lobby_btn_ls", "sound")
                            {
                                HasLine = false,
                                Label = { MaxLines = 2 },
                                Control = btn_ls = new Toggle { Changed = b => room.remoteManager.SetLoudspeaker(b) },
                            },
                        ],
                    },
                ],
            },
            list = new ScrollView
            {
                Margin = new Edges(
                    SideWidth + Theme.Gap5 - SeatGrid.BleedMargin,
                    -SeatGrid.BleedMargin, -SeatGrid.BleedMargin, -SeatGrid.BleedMargin),
                Padding = new Edges(0, SeatGrid.BleedMargin),
                Children =
                [
                    grid_player_waiting = new Column
                    {
                        Anchor = Anchor.FillTop, Margin = new Edges(SeatGrid.BleedMargin, 0), Y = -SeatGrid.BleedMargin,
                        Gap = Theme.Gap4,
                    },
                ],
            },
        ];
        Counter = new Counter
        {
            Children =
            [
                lbl_man = new Label { Anchor = Anchor.Left, FontSize = Theme.H3, Heavy = true, Align = TextAlign.Left },
                go_deaf = new Chip(ChipKind.Trouble, "", "mic-off", Theme.Body) { Anchor = Anchor.Left, Active = false },
                new Row
                {
                    Anchor = Anchor.Right, Gap = Theme.Gap4,
                    Children =
                    [
                        new Button(ButtonKind.Paper, "common_btn_leave", "leave")
                        {
                            Height = 112, Width = 330,
                            Tapped = () => go_leave!.Active = true,
                        },
                        new PrimaryButton("Lobby_invite", "invite")
                        {
                            Height = 112, Width = 430,
                            Tapped = Invite,
                        },
                    ],
                },
            ],
        };

        freeSeat = new FreeSeat { Anchor = Anchor.FillMiddle, Width = float.NaN, Height = FreeHeight, Tapped = Invite };
        grid_player_waiting.Add(freeSeat);

        Add(go_invite = new InvitePanel());
        Add(go_leave = LeaveDialog.Create("Remote_Lobby_leave", () => user.remote_menu.Leave()));
        go_leave.GetSubject = DialogPanel.NoSubject;
        Add(new Updater(this));
        // Runs even while the panel is closed.
        room.OnPlayerChanged += () => knownGameRooms.Add(user.room.ID);
    }

    static RemoteRoom room => user.remote;

    /// <summary>Prepares the panel for the voice room that was entered.</summary>
    public void Init()
    {
        openedAt = Clocks.RealTime;
        foreach (var item in d_player_waiting.Values)
            item.Destroy();
        d_player_waiting.Clear();

        knownGameRooms = ["", user.room.ID];
        if (room.isHost)
            room.RemoveDisconnected();

        go_leave.Active = false;
        go_invite.Close();
        ShowMembers();
    }

    void ShowMembers()
    {
        // While the connection is lost, the list keeps its members. The panel may be opened for the first time.
        if (room.HasLeft())
        {
            lbl_room.Code = user.data.lastJoinedRemoteRoom;
            player_self.SetProfile(room.selfPlayer, cache: true);
            return;
        }

        lbl_room.Code = room.ID;
        UpdatePlayers(cachePic: true);

        lbl_man.Key = room.playerCount > 1 ? "Draw_Lobby_players"
            : user.room is { IsInRemoteRoom: true, playerCount: > 1 } ? "Remote_Lobby_first"
            : "Lobby_alone";
        lbl_man.Arguments = [room.playerCount];
    }

    void UpdatePlayers(bool cachePic)
    {
        player_self.SetProfile(room.selfPlayer, cachePic);
        foreach (var uid in d_player_waiting.Keys.Except(room.d_players.Keys).ToArray())
        {
            d_player_waiting.Remove(uid, out var gone);
            gone!.Destroy();
        }

        foreach (var player in room.d_players.Values)
        {
            if (player.uid == room.self_uid)
                continue;
            if (!d_player_waiting.TryGetValue(player.uid, out var item))
            {
                d_player_waiting[player.uid] = item = new RemoteLobbyItem(isMe: false);
                grid_player_waiting.Insert(d_player_waiting.Count - 1, item);
            }
            item.SetProfile(player, cachePic);
            // In a long list, a member who opens a game moves to the top, so that the others can follow.
            if (!player.disconnected && knownGameRooms.Add(player.game_room ?? "") && room.d_players.Count > 5)
            {
                grid_player_waiting.Insert(0, item);
                list.ScrollTo(Vector2.Zero);
            }
        }

        var others = d_player_waiting.Count;
        freeSeat.Active = others < 4;
        freeSeat.Height = others == 0 ? ContentHeight : FreeHeight;
        foreach (var item in d_player_waiting.Values)
            item.AvailableHeight = (ContentHeight + Theme.Gap4 - (freeSeat.Active ? FreeHeight + Theme.Gap4 : 0)) / others - Theme.Gap4;
    }

    /// <summary>
    /// Fetches all pictures again. Called when a member has a new picture, and when the room is entered again.
    /// </summary>
    void FetchPictures(string uid)
    {
        if (!room.HasLeft())
            UpdatePlayers(cachePic: false);
    }

    void Invite()
    {
        // A tap in the first second may have been meant for the previous screen.
        if (Clocks.RealTime - openedAt > 1)
            go_invite.Open(RemoteMenu.Online, room);
    }

    /// <summary>
    /// Updates what can change at any time: who talks, who is connected, and settings that were changed elsewhere.
    /// </summary>
    void Step()
    {
        var call = room.remoteManager;
        foreach (var item in d_player_waiting.Values)
            item.ShowState(call, room.Player(item.uid));
        player_self.ShowState(call, room.selfPlayer);

        btn_mute.IsOn = call.b_mute;
        btn_ls.IsOn = call.b_loudspeaker;

        go_deaf.Label.Key = call.TroubleKey;
        go_deaf.Icon = call.TroubleKey == "Remote_Main_no_speakers" ? "mute" : "mic-off";
        go_deaf.Active = call.TroubleKey.Length > 0;
        lbl_man.Active = !go_deaf.Active;
    }

    /// <summary>Updates the panel while it is visible.</summary>
    sealed class Updater(RemoteLobbyComponent panel) : Component
    {
        /// <summary>Stored, because the service is removed before the panel when the app ends.</summary>
        RemoteRoom room = null!;

        protected override void OnEnable()
        {
            room = user.remote;
            room.OnPlayerChanged += panel.ShowMembers;
            room.OnRoomStatusChanged += panel.ShowMembers;
            room.OnProfilePicUpdated += panel.FetchPictures;
            room.OnEntered += panel.FetchPictures;
            panel.ShowMembers();
        }

        protected override void OnStep() => panel.Step();

        protected override void OnDisable()
        {
            room.OnPlayerChanged -= panel.ShowMembers;
            room.OnRoomStatusChanged -= panel.ShowMembers;
            room.OnProfilePicUpdated -= panel.FetchPictures;
            room.OnEntered -= panel.FetchPictures;
        }
    }
}
