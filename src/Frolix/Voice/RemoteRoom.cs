using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Voice;

/// <summary>
/// The room that holds friends together while they talk and go from game to game. No rules run in it. Who is in it is in its
/// call, and the others see which game each of them plays.
/// </summary>
/// <param name="remoteManager">The call.</param>
public sealed class RemoteRoom(IRoomApp app, RemoteManager remoteManager) : SharedRoom(app)
{
    /// <summary>Seconds from one look after the call to the next.</summary>
    const double CheckInterval = 3;

    /// <summary>
    /// What each member proves in the call. Kept while the room is being joined again, so that nobody falls silent over that.
    /// </summary>
    Dictionary<string, string> certificates = [];

    double f_connectionCheck;

    /// <summary>The address of the call that was started last.</summary>
    string calledRoom = "";

    /// <summary>Changes whenever a room is entered or left.</summary>
    internal int Visit => currentVisit;

    public static RemoteRoom Instance => FindService<RemoteRoom>();

    /// <summary>This player is in a voice room now; with its code.</summary>
    public event Action<string>? OnEntered;

    public event Action? OnLeft;

    public RemoteManager remoteManager { get; } = remoteManager;

    protected override void OnCreate()
    {
        base.OnCreate();
        remoteManager.CertificateOf = uid => certificates.GetValueOrDefault(uid, "");
        OnPlayerChanged += UpdateCertificates;
    }

    /// <summary>Makes a voice room. After a failure call <see cref="Leave"/>.</summary>
    /// <param name="profile_type">Kind of the member's picture; -1 for the user's own choice.</param>
    /// <param name="specificID">Its code; empty leaves that to the server.</param>
    /// <param name="server">The server; null for the usual one.</param>
    public async Task<Wolf.Response> Host(int profile_type = -1, string profile_icon = "", string specificID = "", ServerAddress? server = null) =>
        Begin(await Host(new() { game = Wolf.GameID.remote, locale = app.Locale }, specificID, server, profile_type, profile_icon));

    /// <summary>Enters a voice room. After a failure call <see cref="Leave"/>.</summary>
    public async Task<Wolf.Response> Join(string room) => Begin(await Join(Wolf.GameID.remote, room, null));

    /// <summary>
    /// Comes back to the voice room of this code, and makes it when its server has forgotten it.
    /// No other may have one of the same code.
    /// </summary>
    public async Task<Wolf.Response> HostOrJoin(string room)
    {
        var visit = currentVisit;
        var code = await WolfRoom.Instance.Query(room, true);
        // Nobody who has left or gone elsewhere meanwhile is heard there.
        if (visit != currentVisit)
            return Wolf.Response.Failed(Wolf.ResponseCode.DISCONNECTED);

        if (code == Wolf.ResponseCode.ROOM_NOT_FOUND)
        {
            var response = await Host(specificID: room, server: app.ServerIPForJoining(room));
            // Refused: a friend was quicker.
            if (response.code != Wolf.ResponseCode.ROOM_NOT_FOUND)
                return response;
        }
        return await Join(room);
    }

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
        // A call that has outlived a lost line goes on.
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
        // The server lets only members in, and knows them by their secret.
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

    /// <summary>Lets the other members see in which game this one is. A member whose record is gone comes back with a new one.</summary>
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
