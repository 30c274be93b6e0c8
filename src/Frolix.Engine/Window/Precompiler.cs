using System.Reflection;
using System.Runtime.CompilerServices;

namespace Frolix.Engine;

/// <summary>
/// Compiles the app's code before it is called.
/// Otherwise the first opening of a screen spends more time on its code than on its pictures.
/// </summary>
static class Precompiler
{
    /// <summary>Large, and hardly used: what calls need of it is compiled when it is called.</summary>
    const string SkippedLibrary = "BouncyCastle.Cryptography";

    /// <summary>The tables' places in a module's metadata.</summary>
    const int MemberReferenceTable = 0x0A000000, GenericMethodTable = 0x2B000000;

    /// <summary>Compiles everything that came with the program, on a thread that gives way to all others.</summary>
    public static void Start()
    {
        if (Assembly.GetEntryAssembly() is not { } program)
            return;
        var thread = new Thread(() => Compile(program, [SkippedLibrary]))
        {
            Name = "Code ahead",
            IsBackground = true, Priority = ThreadPriority.Lowest,
        };
        thread.Start();
    }

    static void Compile(Assembly assembly, HashSet<string> seen)
    {
        const BindingFlags declaredMembers = BindingFlags.DeclaredOnly
            | BindingFlags.Instance | BindingFlags.Static
            | BindingFlags.Public | BindingFlags.NonPublic;
        foreach (var type in TypesOf(assembly))
            if (!type.ContainsGenericParameters)
                foreach (var method in type.GetMembers(declaredMembers).OfType<MethodBase>())
                    Compile(method);

        // What is generic is compiled for each use, and those are listed.
        Compile(assembly.ManifestModule, MemberReferenceTable);
        Compile(assembly.ManifestModule, GenericMethodTable);

        foreach (var name in assembly.GetReferencedAssemblies())
            if (!IsSystemLibrary(name.Name!) && seen.Add(name.Name!))
                Compile(Assembly.Load(name), seen);
    }

    /// <summary>The system's own libraries are compiled already. In a self-contained app they lie beside the others.</summary>
    static bool IsSystemLibrary(string library) =>
        library.Split('.')[0] is "System" or "Microsoft" or "WindowsBase" or "mscorlib" or "netstandard";

    /// <summary>
    /// Compiles what a table of a module names: methods of generic types, or generic methods, with what they are used for.
    /// </summary>
    static void Compile(Module module, int table)
    {
        for (var row = 1; ; row++)
        {
            try
            {
                if (module.ResolveMember(table + row) is MethodBase { DeclaringType: { } type } method
                    && (type.IsGenericType || method.IsGenericMethod))
                {
                    Compile(method);
                }
            }
            catch (ArgumentOutOfRangeException)
            {
                return;
            }
            catch (Exception e) when (e is not OutOfMemoryException)
            {
                // Within generic code, it depends on who calls that.
            }
        }
    }

    static IEnumerable<Type> TypesOf(Assembly assembly)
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
        if (method.IsAbstract
            || method.ContainsGenericParameters
            || (method.MethodImplementationFlags & MethodImplAttributes.InternalCall) != 0
            || (method.Attributes & MethodAttributes.PinvokeImpl) != 0)
        {
            return;
        }

        try
        {
            if (method.DeclaringType is { IsGenericType: true } || method.IsGenericMethod)
            {
                var typeArguments = method.DeclaringType?.GetGenericArguments() ?? [];
                var methodArguments = method.IsGenericMethod ? method.GetGenericArguments() : [];
                RuntimeHelpers.PrepareMethod(method.MethodHandle, [.. typeArguments.Concat(methodArguments).Select(t => t.TypeHandle)]);
            }
            else
            {
                RuntimeHelpers.PrepareMethod(method.MethodHandle);
            }
        }
        catch (Exception e) when (e is not OutOfMemoryException)
        {
            // Whoever calls it will hear of it.
        }
    }
}
