using Frolix.Framework;

namespace Frolix.Tools;

sealed partial class WheelComponent
{
    /// <summary>
    /// The turning of the wheel: it speeds up, goes on until it passes near the goal, and then settles onto it over a few
    /// whole turns. Angles are degrees, counter-clockwise; the wheel turns clockwise.
    /// </summary>
    public sealed class Animation
    {
        /// <summary>The share of the full speed over the time of speeding up.</summary>
        static readonly Curve curve_gain = t => JUtils.SmoothStep(0, 1, t);

        const float time_gain_total = .7f, f_gain_vel_final_default = 0, time_damp_total = .95f;

        /// <summary>Whole turns of settling.</summary>
        const int i_damp_loops = 3;

        /// <summary>The longest step. The settling is worked out ahead with it too.</summary>
        const float MaxStepTime = 1 / 60f;

        float f_gain_vel_final, time_gain_current, f_gain_vel;
        bool b_gaining;

        public bool b_running { get; private set; }

        /// <summary>Where the wheel will stop, from 0 to 360.</summary>
        public float angle_goal { get; private set; }

        public float angle_current { get; private set; }

        /// <summary>Seconds since the start.</summary>
        public float time { get; private set; }

        /// <summary>Run once when the wheel has settled.</summary>
        public Action? OnFinish;

        /// <param name="from">The angle at which the wheel stands.</param>
        public void Start(float from = 0)
        {
            b_running = b_gaining = true;
            time_gain_current = f_gain_vel = time = 0;
            angle_current = from;
            angle_goal = JUtils.Random.Next(0, 360f);

            // Speeding up ends at the highest speed that the settling will have, so that one goes over into the other.
            float speed = f_gain_vel_final_default;
            var angle = angle_goal + 360 * i_damp_loops;
            f_gain_vel_final = speed;
            while (MathF.Abs(angle - angle_goal) > 1)
            {
                angle = Smooth(angle, angle_goal, ref speed, time_damp_total, MaxStepTime);
                f_gain_vel_final = MathF.Min(f_gain_vel_final, speed);
            }
        }

        public void Stop() => b_running = b_gaining = false;

        /// <summary>A frame of this many seconds; a long one is taken in steps, so that the wheel does not jump past its goal.</summary>
        public void Advance(float seconds)
        {
            for (; b_running && seconds > 0; seconds -= MaxStepTime)
                Move(MathF.Min(seconds, MaxStepTime));
        }

        void Move(float seconds)
        {
            time += seconds;
            if (b_gaining)
                SpeedUp(seconds);
            else
                SlowDown(seconds);
        }

        void SpeedUp(float seconds)
        {
            time_gain_current += seconds;
            f_gain_vel = curve_gain(time_gain_current / time_gain_total) * f_gain_vel_final;
            angle_current += f_gain_vel * seconds;
            if (time_gain_current < time_gain_total)
                return;

            var remainingAngle = MathF.IEEERemainder(angle_current - angle_goal, 360);
            if (MathF.Abs(remainingAngle) >= 10)
                return;
            b_gaining = false;
            angle_current = angle_goal + 360 * i_damp_loops + remainingAngle;
        }

        void SlowDown(float seconds)
        {
            angle_current = Smooth(angle_current, angle_goal, ref f_gain_vel, time_damp_total, seconds);
            if (MathF.Abs(angle_current - angle_goal) >= 1)
                return;
            b_running = false;
            OnFinish?.Invoke();
        }

        /// <summary>One step of a critically damped spring, which never passes its target.</summary>
        static float Smooth(float current, float target, ref float speed, float smoothTime, float seconds)
        {
            var omega = 2 / MathF.Max(.0001f, smoothTime);
            var x = omega * seconds;
            var e = 1 / (1 + x + .48f * x * x + .235f * x * x * x);
            var c = current - target;
            var k = (speed + omega * c) * seconds;
            speed = (speed - omega * k) * e;
            var result = target + (c + k) * e;
            if (target > current != result > target)
                return result;
            speed = 0;
            return target;
        }
    }
}
