using Frolix.Framework;

namespace Frolix.Tools;

sealed partial class WheelComponent
{
    /// <summary>
    /// The rotation of the wheel.
    /// It speeds up, continues until it passes close to the goal, and then slows down over a few turns.
    /// Angles are in degrees and counter-clockwise, but the wheel turns clockwise.
    /// </summary>
    public sealed class Animation
    {
        /// <summary>The fraction of the full speed while the wheel speeds up.</summary>
        static readonly Curve curve_gain = t => JUtils.SmoothStep(0, 1, t);

        const float time_gain_total = .7f, f_gain_vel_final_default = 0, time_damp_total = .95f;

        /// <summary>The number of full turns while the wheel slows down.</summary>
        const int i_damp_loops = 3;

        /// <summary>The longest step in seconds. The slowdown is calculated in advance with steps of the same length.</summary>
        const float MaxStepTime = 1 / 60f;

        float f_gain_vel_final, time_gain_current, f_gain_vel;
        bool b_gaining;

        public bool b_running { get; private set; }

        /// <summary>The angle at which the wheel will stop, from 0 to 360.</summary>
        public float angle_goal { get; private set; }

        public float angle_current { get; private set; }

        /// <summary>Seconds since the start.</summary>
        public float time { get; private set; }

        /// <summary>Called when the wheel has stopped.</summary>
        public Action? OnFinish;

        /// <param name="from">The wheel's current angle.</param>
        public void Start(float from = 0)
        {
            b_running = b_gaining = true;
            time_gain_current = f_gain_vel = time = 0;
            angle_current = from;
            angle_goal = JUtils.Random.Next(0, 360f);

            // Finds the highest speed of the slowdown. The wheel speeds up to it, so that the change isn't noticeable.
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

        /// <summary>
        /// Advances the animation by a frame.
        /// Long frames are split into steps, so that the wheel doesn't jump past its goal.
        /// </summary>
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

        /// <summary>Moves a value towards its target, like a critically damped spring, which never passes the target.</summary>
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
