using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>Small static helpers that every part of the app uses: calls, collections, chance, texts, times, numbers, pictures.</summary>
public static partial class JUtils
{
    /// <summary>Calls the action when there is one. So do the forms with arguments.</summary>
    public static void Callback(Action? a) => a?.Invoke();

    public static void Callback<T>(Action<T>? a, T argument) => a?.Invoke(argument);

    public static void Callback<T1, T2>(Action<T1, T2>? a, T1 first, T2 second) => a?.Invoke(first, second);

    public static void Callback<T1, T2, T3>(Action<T1, T2, T3>? a, T1 first, T2 second, T3 third) => a?.Invoke(first, second, third);

    public static void Callback<T1, T2, T3, T4>(Action<T1, T2, T3, T4>? a, T1 first, T2 second, T3 third, T4 fourth) =>
        a?.Invoke(first, second, third, fourth);

    /// <summary>Switches an object, which may be absent.</summary>
    public static void SetActive(SceneObject? go, bool b)
    {
        if (go != null)
            go.Active = b;
    }

    public static void AddIfNotContained<T>(List<T> l, T t)
    {
        if (!l.Contains(t))
            l.Add(t);
    }

    /// <summary>The JSON text of a record without nulls and defaults.</summary>
    public static string SerializeSmall(object value) => Json.Write(value, ContractResolver.Small);
}
