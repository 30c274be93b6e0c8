using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using Frolix.Room;
using Frolix.Voice;

namespace Frolix.Devtools.Benches;

/// <summary>
/// Tests drawing and chatting in a call, without a room. Windows that join a call with the same name share a canvas.
/// Each window uses its own clock, so the playback is only correct if these clocks agree.
/// </summary>
/// <param name="calls">Creates the calls. This page only listens to their events.</param>
/// <param name="server">The server on which the callers meet.</param>
sealed class ConferenceApp_Drawing(ICallFactory calls, string server) : Component, ICallFactory
{
    const int MaxNameLength = 256;

    readonly ToolPage page = new("Drawing in a call", "Open a second window, join the same name in both, and draw.");
    readonly RemoteDrawable remoteDrawable = new() { Width = 1000, Height = 500, Anchor = Anchor.Top, Active = false };
    readonly Label txt_time = new() { FontSize = Theme.Body, Colour = Theme.Ink2 };
    InputField uRoomName = null!, uMessageField = null!;
    DrawPlayingComponent_Board? board;
    ICall? mCall;

    public static StagePanel CreateScreen(ICallFactory calls, string server)
    {
        var bench = new ConferenceApp_Drawing(calls, server);
        bench.page.Screen.Add(bench);
        return bench.page.Screen;
    }

    protected override void OnCreate()
    {
        page.Add(txt_time);
        uRoomName = page.AddField("Name of the call", "frolix");
        uRoomName.MaxLength = MaxNameLength;
        page.AddButton("Join", () => Join(uRoomName.Text));
        uMessageField = page.AddField("Message");
        uMessageField.Submitted = SendMsg;
        page.AddButton("Send", () => SendMsg(uMessageField.Text));
        page.AddButton("Leave", ResetCall);

        remoteDrawable.SetPenWidth(8);
        page.LogPanel.Parent!.Add(remoteDrawable);
        page.LogPanel.Margin = new(0, remoteDrawable.Height + Theme.PanelGap, 0, 0);
    }

    async Task Join(string id)
    {
        if (server == LocalServer.Address)
            await LocalServer.Start();
        ResetCall();
        Object.Add(board = new DrawPlayingComponent_Board(this, server, remoteDrawable));
        remoteDrawable.Active = remoteDrawable.Enabled = true;
        if (!await board.Join(id, null, connection => board?.RequestBucket(connection)))
            ResetCall();
    }

    void SendMsg(string msg)
    {
        if (msg.Length == 0 || mCall == null)
            return;
        page.Log(msg);
        mCall.Send(msg);
        uMessageField.Text = "";
        uMessageField.Focus();
    }

    void ResetCall()
    {
        board?.Destroy();
        board = null;
        mCall = null;
        remoteDrawable.Active = remoteDrawable.Enabled = false;
        remoteDrawable.ResetCanvas();
    }

    void HandleCallEvent(CallEvent callEvent)
    {
        if (callEvent.Kind == CallEventKind.DataMessage)
            return;

        if (callEvent.Kind == CallEventKind.Message)
            page.Log($"{callEvent.Connection} {callEvent.Text}");
        else if (callEvent.Connection == ICall.WholeCall)
            page.Log($"{callEvent.Kind} {callEvent.Text}");
        else
            page.Log($"{callEvent.Kind} {callEvent.Connection}");

        if (callEvent.Kind is CallEventKind.ConnectionFailed or CallEventKind.ListeningFailed)
            mCall = null;
    }

    protected override void OnStep() => txt_time.Text = FormattableString.Invariant($"{Clocks.UtcNow:HH:mm:ss.f}");

    ICall? ICallFactory.Create(string server, bool audio)
    {
        mCall = calls.Create(server, audio);
        mCall?.CallEvent += HandleCallEvent;
        return mCall;
    }

    bool ICallFactory.HasLoudspeaker
    {
        set => calls.HasLoudspeaker = value;
    }
}
