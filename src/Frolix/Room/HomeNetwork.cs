using System.Net;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>Friends' computers behind the same router: each has a room server of its own, and a room's code is enough to find the one that has it.</summary>
/// <param name="own">The addresses by which they reach this machine's server, the best first.</param>
/// <param name="search">Hands over the server of everybody who answers.</param>
public sealed class HomeNetwork(Func<IReadOnlyList<string>> own, Func<Action<string>, Task> search) : Service
{
    /// <summary>Any room, where only the server matters.</summary>
    const string NoRoom = "0";

    /// <summary>In a house there are no more, and whoever answers hears a code.</summary>
    const int MostAsked = 8;

    public static HomeNetwork Instance => The<HomeNetwork>();

    /// <summary>The real one. Only a window asks around, and is found.</summary>
    public static HomeNetwork Real() => new(
        () => LocalServer.IsOffered ? [.. HomeCard.All().Select(card => $"{card.Address}:{LocalServer.Port}")] : [],
        heard => LocalServer.IsOffered ? HomeSearch.Ask(heard) : Task.CompletedTask);

    /// <summary>This machine's server as friends find it; empty without a home network.</summary>
    public string Address => own().FirstOrDefault("");

    /// <summary>It is in somebody's house, where rooms are found by their codes.</summary>
    public static bool IsHome(string server) => Servers.AreFoundAtHome && IPEndPoint.TryParse(server, out var place) && HomeCard.IsHome(place.Address);

    /// <summary>It is this machine's, by whichever address.</summary>
    public bool IsOwn(string server) => server == LocalServer.Address || own().Contains(server);

    /// <summary>The server that has a room: the one on which this player plays, the own one, or that of somebody in the home network. Null when nobody has it.</summary>
    /// <param name="named">The server that an invitation names; may be empty.</param>
    public async Task<RoomPlace?> Find(string room, string named = "")
    {
        if (!Servers.AreFoundAtHome)
            return null;
        string[] known = [user.envars.ServerIPForJoining(room), LocalServer.Address, IsOwn(named) ? "" : named];
        var place = await Ask(room, place => place.HasRoom, known.Where(server => server.Length > 0).Distinct());
        // Nobody stays with whoever has answered a search: the next time they are found again.
        return place != null && !known.Contains(place.Server) ? place with { IsPlayers = true } : place;
    }

    /// <summary>The invitation as it holds by now: its room may be at another address, or here.</summary>
    public async Task<Invitation> Find(Invitation invitation)
    {
        if (!IsHome(invitation.Server) || await Find(invitation.Room, invitation.Server) is not { } place)
            return invitation;
        // A computer may have several addresses.
        var here = user.envars.ServerIPForJoining(invitation.Room);
        if (place.Key.Length > 0 && place.Key == Servers.KeyOf(here))
            return invitation with { Server = here };
        Servers.Know(place);
        return invitation with { Server = place.Server };
    }

    /// <summary>
    /// Where a server is by now that has proved itself to this player: routers change addresses. Empty when it can't be found. Ask before it
    /// hears the player's secret, which whoever has its old address must not.
    /// </summary>
    public async Task<string> Follow(string server)
    {
        var key = Servers.KeyOf(server);
        if (key.Length == 0)
            return server;
        if (await Ask(NoRoom, place => place.Key == key, [server]) is not { } place)
            return "";
        if (place.Server != server)
        {
            Servers.Know(place);
            if (server == Servers.Rooms)
                Servers.Visit(place.Server);
        }
        return place.Server;
    }

    /// <summary>Asks these servers, and if none of them will do, whoever else there is. The first that suits is taken.</summary>
    Task<RoomPlace?> Ask(string room, Func<RoomPlace, bool> suits, IEnumerable<string> known)
    {
        var found = new TaskCompletionSource<RoomPlace?>();
        var asked = new HashSet<string>();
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
            await Task.WhenAll(known.Select(Try));
            if (!found.Task.IsCompleted && Servers.AreFoundAtHome)
            {
                var tries = new List<Task>();
                asked.UnionWith(own());
                var most = asked.Count + MostAsked;
                await search(server =>
                {
                    if (asked.Count < most)
                        tries.Add(Try(server));
                });
                await Task.WhenAll(tries);
            }
        }

        async Task Try(string server)
        {
            if (asked.Add(server) && await RoomPlace.Ask(server, room) is { } place && suits(place))
                found.TrySetResult(place);
        }
    }
}
