using Frolix.Games.CardRing;

namespace Frolix.Shell;

/// <summary>The steps of the card ring: tutorial, rules, table.</summary>
public sealed partial class MenuController
{
    static FireGame Fire => FireGame.Instance;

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

    /// <summary>Counts the round as played if all kings were drawn or the ring is broken.</summary>
    void CountRingPlay()
    {
        if (Fire.b_fourKings || Fire.b_breakBridge)
            CountPlay("RingOfFire");
    }
}
