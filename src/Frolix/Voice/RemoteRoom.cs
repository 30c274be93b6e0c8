using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Voice;

/// <summary>
/// The voice room, in which friends talk while they go from game to game.
/// It has no game rules. The members are in the room's call, and see which game each of them plays.
/// </summary>
/// <param name="remoteManager">The call of the room.</param>
public sealed class RemoteRoom(IRoomApp app, RemoteManager remoteManager) : SharedRoom(app)
{
    /// <summary>Seconds between two attempts to start the call.</summary>
    const double CheckInterval = 3;

    /// <summary>
    /// The certificates of the members.
    /// Kept while the room is being rejoined, so that the members can still hear each other.
    /// </summary>
    Dictionary<string, string> certificates = [];

    double f_connectionCheck;

    /// <summary>The code of the room whose call was started last.</summary>
    string calledRoom = "";

    /// <summary>Changes whenever a room is entered or left.</summary>
    internal int Visit => currentVisit;

    public static RemoteRoom Instance => FindService<RemoteRoom>();

    /// <summary>Raised when this player has entered a voice room, with its code.</summary>
    public event Action<string>? OnEntered;

    public event Action? OnLeft;

    public RemoteManager remoteManager { get; } = remoteManager;

    protected override void OnCreate()
    {
        base.OnCreate();
        remoteManager.CertificateOf = uid => certificates.GetValueOrDefault(uid, "");
        OnPlayerChanged += UpdateCertificates;
    }

    /// <summary>Opens a voice room. After a failure, call <see cref="Leave"/>.</summary>
    /// <param name="profile_type">The kind of the member's picture. -1 for the kind in the player's profile.</param>
    /// <param name="specificID">The code of the room. If empty, the server chooses one.</param>
    /// <param name="server">Null for the server of the player's game room, or for the default server.</param>
    public async Task<Wolf.Response> Host(
        int profile_type = -1, string profile_icon = "", string specificID = "", ServerAddress? server = null) =>
        Begin(await Host(new() { game = Wolf.GameID.remote, locale = app.Locale }, specificID, server, profile_type, profile_icon));

    /// <summary>Enters a voice room. After a failure, call <see cref="Leave"/>.</summary>
    public async Task<Wolf.Response> Join(string room) => Begin(await Join(Wolf.GameID.remote, room, null));

    /// <summary>
    /// Enters the voice room of this code, or opens it again if the server has lost it.
    /// There is never a second room with the same code.
    /// </summary>
    public async Task<Wolf.Response> HostOrJoin(string room)
    {
        var visit = currentVisit;
        var code = await WolfRoom.Instance.Query(room, true);
        // The player has left or entered another room meanwhile, and must not be heard in this one.
        if (visit != currentVisit)
            return Wolf.Response.Failed(Wolf.ResponseCode.DISCONNECTED);

        if (code == Wolf.ResponseCode.ROOM_NOT_FOUND)
        {
            var response = await Host(specificID: room, server: app.ServerIPForJoining(room));
            // The server refuses the code if a friend was faster.
            if (response.code != Wolf.ResponseCode.ROOM_NOT_FOUND)
                return response;
        }
        return await Join(room);
    }

    protected override async Task DownloadGameRecords(Wolf.Response result) => result.events = await DownloadRoomEvents();

    public override void Leave()
    {
        base.Leave();
        certificates = [];
        calledRoom = "";
        remoteManager.Leave();
        Raise(OnLeft);
    }

    Wolf.Response Begin(Wolf.Response response)
    {
        if (response.failed)
            return response;
        UpdateCertificates();
        Raise(OnEntered, ID);
        // A call that has survived a lost connection continues.
        if (calledRoom != ID || !remoteManager.connected)
            StartCall().Forget();
        return response;
    }

    async Task StartCall()
    {
        Log("join");
        f_connectionCheck = Clocks.RealTime;
        calledRoom = ID;

        var visit = currentVisit;
        if (await app.FindCurrentAddress(server) is not { } found || visit != currentVisit)
            return;
        // The server admits only members, and recognises them by their secret.
        remoteManager.Join(self_uid, $"{ID} {self_uid} {app.SecretFor(server)}", found.Server).Forget();
    }

    void UpdateCertificates()
    {
        if (!HasLeft())
            certificates = d_players.Values.ToDictionary(player => player.uid, player => player.certificate ?? "");
    }

    protected override void OnStep()
    {
        if (HasLeft())
            return;
        if (!remoteManager.b_settingUp && !remoteManager.connected && Clocks.RealTime - f_connectionCheck > CheckInterval)
            StartCall().Forget();
        UploadCurrentGame();
    }

    /// <summary>
    /// Shows the other members in which game room this player is.
    /// If this player's record is missing, uploads a new one.
    /// </summary>
    void UploadCurrentGame()
    {
        if (!connected)
            return;
        var hasRecord = d_players.TryGetValue(self_uid, out var me);
        me ??= createSelfPlayerFromScratch();

        var room = WolfRoom.Instance;
        var (game, code, at) = room.HasLeft()
            ? (Wolf.GameID.none, "", "")
            : (room.settings.game, room.ID, user.serverFinder.AddressForOthers(room.server));
        var certificate = remoteManager.Certificate;
        if (hasRecord && (me.game, me.game_room ?? "", me.game_room_at ?? "", me.certificate ?? "") == (game, code, at, certificate))
            return;

        me.game = game;
        me.game_room = code;
        me.game_room_at = at;
        me.certificate = certificate;
        UploadPlayer(me);
    }
}
