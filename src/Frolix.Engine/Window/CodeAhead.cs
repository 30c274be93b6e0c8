using System.Reflection;
using System.Runtime.CompilerServices;

namespace Frolix.Engine;

/// <summary>
/// Compiles the app's code before it is called. Otherwise the first opening of a screen spends more time on its code than on its
/// pictures.
/// </summary>
static class CodeAhead
{
    /// <summary>Large, and hardly used: what calls and the pictures of codes need of them is compiled when it is called.</summary>
    static readonly string[] Rare = ["BouncyCastle.Cryptography", "System.Drawing.Common"];

    /// <summary>Compiles everything that came with the program, on a thread that gives way to all others.</summary>
    public static void Begin()
    {
        if (Assembly.GetEntryAssembly() is not { } program)
            return;
        new Thread(() => Compile(program, [])) { Name = "Code ahead", IsBackground = true, Priority = ThreadPriority.Lowest }.Start();
    }

    static void Compile(Assembly assembly, HashSet<string> seen)
    {
        foreach (var type in Types(assembly))
            if (!type.ContainsGenericParameters)
                foreach (var method in type.GetMembers(BindingFlags.DeclaredOnly | BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic).OfType<MethodBase>())
                    Compile(method);
        foreach (var name in assembly.GetReferencedAssemblies())
            // The system's own libraries are compiled already.
            if (File.Exists(Path.Combine(AppContext.BaseDirectory, name.Name + ".dll")) && !Rare.Contains(name.Name) && seen.Add(name.Name!))
                Compile(Assembly.Load(name), seen);
    }

    static IEnumerable<Type> Types(Assembly assembly)
    {
        try
        {
            return assembly.GetTypes();
        }
        catch (ReflectionTypeLoadException e)
        {
            return e.Types.OfType<Type>();
        }
    }

    static void Compile(MethodBase method)
    {
        if (method.IsAbstract || method.ContainsGenericParameters || (method.MethodImplementationFlags & MethodImplAttributes.InternalCall) != 0 || (method.Attributes & MethodAttributes.PinvokeImpl) != 0)
            return;
        try
        {
            RuntimeHelpers.PrepareMethod(method.MethodHandle);
        }
        catch (Exception e) when (e is not OutOfMemoryException)
        {
            // Whoever calls it will hear of it.
        }
    }
}
