using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Mastermind;

/// <summary>Shows which colours the code can have. The others are faded.</summary>
sealed class ColoursPicture : SettingPicture
{
    readonly Peg[] pegs = [.. Enumerable.Range(0, Peg.Count).Select(i => new Peg(i, 74))];

    public ColoursPicture() => Add(new Row { Gap = Theme.Gap3, Children = pegs });

    public override void Show(Wolf.Settings settings)
    {
        for (var i = 0; i < pegs.Length; i++)
            pegs[i].Alpha = i < settings.mastermind_total_colors ? 1 : .12f;
    }
}

/// <summary>An example of a code, with or without repeated colours.</summary>
sealed class RepeatsPicture : SettingPicture
{
    readonly Peg[] pegs = [.. Enumerable.Range(0, 4).Select(_ => new Peg(0, 92))];

    public RepeatsPicture() => Add(new Row { Gap = Theme.Gap4, Children = pegs });

    public override void Show(Wolf.Settings settings)
    {
        int[] code = settings.mastermind_allow_repeat ? [3, 0, 3, 3] : [3, 0, 4, 2];
        for (var i = 0; i < pegs.Length; i++)
            pegs[i].Kind = code[i];
    }
}

/// <summary>The time limit, as the clock shows it at the start.</summary>
sealed class LimitPicture : SettingPicture
{
    readonly Label time = new() { FontSize = Theme.Mega, Heavy = true };
    readonly Icon icon = new("timer", 104);
    readonly SettingImage noLimitPicture = new("time", _ => "none");

    public LimitPicture()
    {
        Anchor = Anchor.Fill;
        Add(new Row { Gap = Theme.Gap4, Children = [icon, time] });
        Add(noLimitPicture);
    }

    public override void Show(Wolf.Settings settings)
    {
        time.Colour = icon.Colour = Theme.HueOf(this).Field;
        time.Text = JUtils.TimeSpanToMinString(TimeSpan.FromMilliseconds(settings.action_time));
        noLimitPicture.Show(settings);
        noLimitPicture.Active = settings.action_time < 0;
        icon.Active = time.Active = !noLimitPicture.Active;
    }
}

/// <summary>An example of a first and a second player, ranked by guesses or by time.</summary>
sealed class RankingPicture : SettingPicture
{
    readonly Chip first = new(ChipKind.Now, fontSize: Theme.Body);
    readonly Chip second = new(fontSize: Theme.Body);

    public RankingPicture() => Add(new Row
    {
        Gap = Theme.Gap4,
        Children =
        [
            new Avatar(128) { Look = AvatarLook.Of("fox", "tang", "skyline") },
            first,
            new Avatar(104) { Look = AvatarLook.Of("panda", "overalls", "waves"), Margin = new Edges(40, 0, 0, 0) },
            second,
        ],
    });

    public override void Show(Wolf.Settings settings)
    {
        var bySteps = settings.mastermind_win_con_steps;
        first.Key = second.Key = bySteps ? "MM_Leaderboard_steps" : "MM_Leaderboard_time";
        first.Arguments = [bySteps ? 4 : "01:23"];
        second.Arguments = [bySteps ? 6 : "02:05"];
    }
}
