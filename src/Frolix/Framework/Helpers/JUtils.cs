using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>Static helpers that the whole app uses, for collections, random numbers, texts, times, pictures and more.</summary>
public static partial class JUtils
{
    /// <summary>Calls the action if it isn't null. The overloads pass arguments on.</summary>
    public static void Callback(Action? a) => a?.Invoke();

    public static void Callback<T>(Action<T>? a, T argument) => a?.Invoke(argument);

    public static void Callback<T1, T2>(Action<T1, T2>? a, T1 first, T2 second) => a?.Invoke(first, second);

    public static void Callback<T1, T2, T3>(Action<T1, T2, T3>? a, T1 first, T2 second, T3 third) => a?.Invoke(first, second, third);

    public static void Callback<T1, T2, T3, T4>(Action<T1, T2, T3, T4>? a, T1 first, T2 second, T3 third, T4 fourth) =>
        a?.Invoke(first, second, third, fourth);

    /// <summary>Switches an object on or off. Does nothing if the object is null.</summary>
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

    /// <summary>Converts a record to JSON, without nulls and default values.</summary>
    public static string SerializeSmall(object value) => Json.Write(value, ContractResolver.Small);
}
