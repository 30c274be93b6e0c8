using System.Net;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>
/// Where rooms live, and where new ones open. Friends' computers behind the same router each have a room server of their own,
/// and a room's code is enough to find the one that has it. From then on the code leads there.
/// </summary>
/// <param name="own">
/// The addresses by which they reach this machine's server, the best first.
/// Null where nobody could come anyway, as in a picture.
/// </param>
/// <param name="search">Hands over the server of everybody who answers; with true it asks each address by itself, too.</param>
public sealed class RoomPlaces(Func<IReadOnlyList<string>?> own, Func<Action<string>, bool, Task> search) : Service
{
    /// <summary>Any room, where only the server matters.</summary>
    const string NoRoom = "0";

    /// <summary>In a house there are no more, and whoever answers hears a code.</summary>
    const int MostAsked = 8;

    /// <summary>
    /// Seconds that a friend's server has to answer before a stranger's counts,
    /// and the most likely one before the others are asked.
    /// </summary>
    const double Doubt = .3;

    /// <summary>
    /// The preference with the servers on which this player was last, a line each:
    /// some routers swallow the question to everybody.
    /// </summary>
    const string LastMet = "servers_met";

    /// <summary>
    /// The preferences with the server of the last room, unless the settings name it,
    /// and with the hour in which the player said where new ones open.
    /// </summary>
    const string LastServer = "friends_server", LastAnswer = "friends_server_hour";

    /// <summary>Seconds from one look at this machine's addresses to the next, for those who ask in every frame.</summary>
    const double BetweenLooks = 3;

    readonly Dictionary<string, RoomPlace> places = new(StringComparer.OrdinalIgnoreCase);

    IReadOnlyList<string>? addresses;
    double nextLook;

    /// <summary>By which friends know this machine's server; empty until it was asked.</summary>
    string ownKey = "";

    public static RoomPlaces Instance => The<RoomPlaces>();

    /// <summary>The real one. Only a window asks around, and is found.</summary>
    public static RoomPlaces Real() => new(
        () => LocalServer.IsOffered ? [.. HomeCard.All().Select(card => $"{card.Address}:{LocalServer.Port}")] : null,
        (heard, asksEach) => LocalServer.IsOffered ? HomeSearch.Ask(heard, asksEach) : Task.CompletedTask);

    protected override void OnCreate()
    {
        base.OnCreate();
        // Who starts the app anew is asked again.
        Preferences.Delete(LastAnswer);
    }

    /// <summary>This machine's server as friends find it; empty without a home network.</summary>
    public string Address => Addresses?.FirstOrDefault() ?? "";

    /// <summary>No friend's computer can reach this one.</summary>
    public bool IsAlone => Addresses is { Count: 0 };

    IReadOnlyList<string>? Addresses
    {
        get
        {
            var overdue = Clocks.RealTime - nextLook;
            if (overdue < 0)
                return addresses;

            nextLook = Clocks.RealTime + BetweenLooks;
            // Those known lately will do until there is an answer. After a longer while a friend's computer may have the old one.
            if (addresses is { Count: > 0 } && overdue < BetweenLooks)
                Look().Forget();
            else
                addresses = own();
            return addresses;

            async Task Look() => addresses = await Platform.Current.Beside(own);
        }
    }

    static RoomPlace? Last => RoomPlace.Read(Preferences.GetString(LastServer));

    /// <summary>
    /// The server of friends elsewhere, which the settings don't name: the last room was there.
    /// New ones open there too, and others are looked for there first.
    /// </summary>
    public static RoomPlace? Friends => Last is { } last && IsElsewhere(last.Server) ? last : null;

    /// <summary>The last room was in this house, though the settings name another server.</summary>
    bool IsAtHome => Last is { } last && IsHome(last.Server) && !IsOwn(user.envars.Named.Server);

    /// <summary>Where a new room opens; null for where the settings say.</summary>
    public RoomPlace? Next => IsAtHome ? LocalServer.Address : Friends;

    /// <summary>Only the player knows where the friends look for the next room: there or at home.</summary>
    public bool IsUndecided =>
        !UserDataController.IsTonight(LastAnswer)
        && (IsAtHome || Friends != null && !user.data.HasPlayedTonight);

    static IEnumerable<RoomPlace> Met => Preferences.GetString(LastMet).Split('\n').Select(RoomPlace.Read).OfType<RoomPlace>();

    /// <summary>It is in somebody's house, where rooms are found by their codes.</summary>
    public static bool IsHome(string server) =>
        IPEndPoint.TryParse(server, out var place)
        && (IPAddress.IsLoopback(place.Address) || HomeCard.IsHome(place.Address));

    static bool IsElsewhere(string server) => !IsHome(server) && !user.envars.Names(server);

    /// <summary>It is this machine's, by whichever address.</summary>
    public bool IsOwn(string server) => server == LocalServer.Address || Addresses?.Contains(server) == true;

    /// <summary>Null for a room that this player has neither found nor was in last.</summary>
    public RoomPlace? PlaceOf(string room)
    {
        // The way back there may outlast what the profile keeps.
        if (!places.ContainsKey(room) && user.data.PlaceOf(room) is { } last)
            places[room] = last;
        return places.GetValueOrDefault(room);
    }

    /// <summary>A place as others have to know it.</summary>
    public string ForOthers(RoomPlace place) =>
        place.Server == LocalServer.Address ? new RoomPlace(Address, ownKey).ToString() : place.ToString();

    /// <summary>The player says where new rooms open on this evening; null for where the settings say.</summary>
    public static void Choose(RoomPlace? place)
    {
        UserDataController.NoteHour(LastAnswer);
        Remember($"{place}");
    }

    static void Remember(string last)
    {
        Preferences.SetString(LastServer, last);
        ConnectionTester.Instance?.TestConnection().Forget();
    }

    /// <summary>
    /// This player is in a room. The next one opens where these friends look for it: at home, or on their server elsewhere.
    /// </summary>
    public void Entered(string room, RoomPlace place)
    {
        places[room] = place;
        if (place.Key.Length > 0)
        {
            var met = Met.Where(other => other.Key != place.Key).Prepend(place).Take(MostAsked);
            Preferences.SetString(LastMet, string.Join('\n', met));
        }
        if (place.Server == LocalServer.Address && ownKey.Length == 0)
            LearnOwnKey().Forget();

        // At home, what the player has chosen between that and the settings' server holds all evening.
        if (Friends != null || !IsHome(place.Server) || !UserDataController.IsTonight(LastAnswer))
        {
            var isNamed = !IsOwn(place.Server) && user.envars.Names(place.Server);
            Remember(isNamed ? "" : $"{place}");
        }

        async Task LearnOwnKey() => ownKey = (await RoomPlace.Ask(LocalServer.Address, NoRoom))?.Key ?? "";
    }

    /// <summary>
    /// The server that has a room: one that this player knows, or that of somebody in the home network. Null when nobody has it.
    /// </summary>
    /// <param name="named">The server that an invitation names; may be empty.</param>
    public async Task<RoomPlace?> Find(string room, string named = "")
    {
        var place = await Ask(room, place => place.HasRoom, [user.envars.ServerIPForJoining(room).Server, Servers.Rooms, named]);
        if (place != null)
            places[room] = place;
        return place;
    }

    /// <summary>Why the room of an invitation can't be entered now, to which the player has agreed; OK when it can.</summary>
    public async Task<Wolf.ResponseCode> LookInto(Invitation invitation)
    {
        // The room may be at another address by now, also when it was looked for in vain, and the server have another key.
        if (invitation.IsElsewhere || invitation.Server.Length > 0 && user.data.PlaceOf(invitation.Room) == null)
        {
            var found = IsHome(invitation.Server) ? await Find(invitation.Room, invitation.Server) : null;
            places[invitation.Room] = found ?? await RoomPlace.Ask(invitation.Server, NoRoom) ?? invitation.Server;
        }
        return await user.room.LookInto(invitation.Game, invitation.Room);
    }

    /// <summary>
    /// Notes where a room is, as somebody else's record says.
    /// True for a server elsewhere that the player doesn't know: then they are asked first, as by an invitation.
    /// </summary>
    /// <param name="friend">Who invites; may be empty.</param>
    public bool AsksFirst(Wolf.GameID game, string room, string? at, string friend)
    {
        if (user.data.PlaceOf(room) != null || RoomPlace.Read(at) is not { } named)
            return false;
        if (IsHome(named.Server)
            || user.envars.Names(named.Server)
            || named.Server == user.room.ip
            || named.Server == user.remote.ip)
        {
            places[room] = named;
        }

        if (PlaceOf(room) != null)
            return false;
        user.links.ReceiveLink(new Invitation(game, room, friend, named.Server).ToLink(""));
        return true;
    }

    /// <summary>
    /// The server for a new room, if it answers: that of the player's other kind of room, so that friends who talk stay on one
    /// computer. A game doesn't wait for a silent one, but a voice room elsewhere would leave its host alone.
    /// </summary>
    public async Task<RoomPlace?> FindForNew(SharedRoom room)
    {
        SharedRoom other = room == user.remote ? user.room : user.remote;
        var isBeside = other.connected
            && !other.HasLeft()
            && (other == user.room || await RoomPlace.Ask(other.ip, NoRoom) != null);
        return await Locate(isBeside ? other.place : user.envars.ServerIP);
    }

    /// <summary>
    /// Where a server is by now that has proved itself to this player: routers change addresses. Null when it can't be found.
    /// Ask before it hears the player's secret, which whoever has its old address must not. A friends' server of which only the
    /// name is known is asked for its key, unless the player has got a seat there without it.
    /// </summary>
    public async Task<RoomPlace?> Locate(RoomPlace place)
    {
        if (place.Key.Length > 0)
            return await Ask(NoRoom, answer => answer.Key == place.Key, [place.Server]);
        if (IsOwn(place.Server) || place.Server == Servers.Rooms || user.data.IsKnownByName(place.Server))
            return place;
        return await RoomPlace.Ask(place.Server, NoRoom) ?? place;
    }

    /// <summary>
    /// Asks these servers, and if none of them will do, those that this player has met
    /// and whoever else there is. The first that suits is taken.
    /// </summary>
    Task<RoomPlace?> Ask(string room, Func<RoomPlace, bool> suits, IEnumerable<string> known)
    {
        var found = new TaskCompletionSource<RoomPlace?>();
        var asked = new HashSet<string> { "" };
        RoomPlace[] met = [user.room.place, user.remote.place, .. Met];
        Guard().Forget();
        return found.Task;

        async Task Guard()
        {
            try
            {
                await AskAll();
            }
            finally
            {
                found.TrySetResult(null);
            }
        }

        async Task AskAll()
        {
            List<Task> tries = [.. known.Select(Try)];
            await Task.WhenAny(Task.WhenAll(tries), Clocks.Delay(Doubt));
            if (!found.Task.IsCompleted)
            {
                tries.AddRange(met.Select(place => place.Server).Append(LocalServer.Address).Select(Try));
                var most = asked.Count + MostAsked;
                await search(server =>
                {
                    if (asked.Count < most)
                        tries.Add(Try(server));
                }, room != NoRoom); // the way back looks again and again
            }
            await Task.WhenAll(tries);
        }

        async Task Try(string server)
        {
            var isOwn = IsOwn(server);
            if (isOwn)
                server = LocalServer.Address;
            if (!asked.Add(server) || await RoomPlace.Ask(server, room) is not { } place)
                return;

            if (isOwn)
                ownKey = place.Key;
            if (!suits(place))
                return;

            if (room != NoRoom && !isOwn && !IsFriends(place))
                await Clocks.Delay(Doubt);
            // The one that the app's file names is known by that name, or it would hear two secrets.
            if (isOwn || server == Servers.Rooms)
                place = place with { Key = "" };
            found.TrySetResult(place);
        }

        bool IsFriends(RoomPlace place) =>
            user.envars.Names(place.Server)
            || place.Key.Length > 0 && Array.Exists(met, known => known.Key == place.Key);
    }
}
