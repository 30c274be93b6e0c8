using Frolix.Games.CardRing;

namespace Frolix.Shell;

/// <summary>The ring of cards: from how it is played over the rules to the table.</summary>
public sealed partial class MenuController
{
    static FireGame Fire => FireGame.Instance;

    /// <summary>The region stays what the players chose.</summary>
    public void Fire_Title_Tap() => AddViewOnTop(UIView.Fire_Tutorial, true, false);

    public void FireTutorial_Start()
    {
        Fire.InitGame();
        AddViewOnTop(UIView.Fire_Settings, true, false);
    }

    public void FireSettings_Start()
    {
        Screen<FireComponent_Playing>(UIView.Fire_Playing).Init();
        StartSoon(() => AddViewOnTop(UIView.Fire_Playing, true, false));
    }

    public void Fire_Quit()
    {
        Fire.Quit();
        CountRingPlay();
        BackToChooser();
    }

    public void Fire_Restart()
    {
        CountRingPlay();
        Screen<FireComponent_Playing>(UIView.Fire_Playing).Restart();
    }

    /// <summary>A round counts when it came to an end: by its last king, or a gap.</summary>
    void CountRingPlay()
    {
        if (Fire.b_fourKings || Fire.b_breakBridge)
            CountPlay("RingOfFire");
    }
}
