using System.Net;
using System.Net.Sockets;
using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>Asks the home network who has a room server. The question says nothing about the player, nor about the room.</summary>
static class HomeSearch
{
    /// <summary>Datagrams may be lost.</summary>
    const int Times = 3;

    const double Pause = .33;

    /// <summary>Bytes that may wait for those who aren't there. With less of it the app would wait too.</summary>
    const int Waiting = 1 << 20;

    /// <summary>Datagrams on one card. Whoever sends without end must not keep the app from its next frame.</summary>
    const int MostHeard = 200;

    /// <summary>Ends within a second.</summary>
    /// <param name="heard">Called with the host and port of each server that answers, perhaps several times.</param>
    /// <param name="asksEach">
    /// Asks each address by itself, too: some routers swallow what is meant for everybody
    /// or pass it on to a few, and some firewalls the answers.
    /// </param>
    public static async Task Ask(Action<string> heard, bool asksEach)
    {
        var cards = await Platform.Current.Beside(HomeCard.All);
        await Task.WhenAll(cards.Select(card => Ask(card, heard, asksEach)));
    }

    /// <summary>A question to everybody would leave by one card only.</summary>
    static async Task Ask(HomeCard card, Action<string> heard, bool asksEach)
    {
        using var socket = new Socket(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp)
        {
            EnableBroadcast = true,
            SendBufferSize = Waiting,
        };
        var id = Stun.NewId();
        var question = Stun.Write(Stun.Request, id);

        try
        {
            socket.Bind(new IPEndPoint(card.Address, 0));
            Listen(socket, card, id, server => heard($"{server}")).Forget();
            for (var time = 0; time < Times; time++)
            {
                socket.SendTo(question, new IPEndPoint(card.Broadcast, LocalServer.Port));
                if (asksEach && time == 1)
                    AskEach();
                await Clocks.Delay(Pause);
            }
        }
        catch (SocketException e)
        {
            Log.Info($"Nobody can be asked from {card.Address}: {e.Message}");
        }

        void AskEach()
        {
            foreach (var other in card.Others)
                try
                {
                    socket.SendTo(question, new IPEndPoint(other, LocalServer.Port));
                }
                catch (SocketException)
                {
                    // Nobody has that address.
                }
        }
    }

    static async Task Listen(Socket socket, HomeCard card, string id, Action<IPEndPoint> heard)
    {
        var buffer = new byte[512];
        for (var count = 0; count < MostHeard; count++)
            try
            {
                var answer = await socket.ReceiveFromAsync(buffer, new IPEndPoint(IPAddress.Any, 0));
                var from = (IPEndPoint)answer.RemoteEndPoint;
                if (from.Port == LocalServer.Port
                    && card.Reaches(from.Address)
                    && Stun.Read(buffer.AsSpan(0, answer.ReceivedBytes)) is { Type: Stun.Success } stun
                    && stun.Id == id)
                {
                    heard(from);
                }
            }
            catch (Exception e) when (e is ObjectDisposedException or SocketException { SocketErrorCode: SocketError.OperationAborted })
            {
                return;
            }
            catch (SocketException)
            {
                // Somebody has no such port.
            }
    }
}
