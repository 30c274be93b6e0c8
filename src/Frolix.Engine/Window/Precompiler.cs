using System.Reflection;
using System.Reflection.PortableExecutable;
using System.Runtime.CompilerServices;

namespace Frolix.Engine;

/// <summary>
/// Compiles the app's code before it is needed.
/// Otherwise, opening a screen for the first time takes longer for its code than for its pictures.
/// </summary>
static class Precompiler
{
    /// <summary>This library is large and hardly used, so its methods are only compiled when they are called.</summary>
    const string SkippedLibrary = "BouncyCastle.Cryptography";

    /// <summary>The tokens of two tables in a module's metadata. Adding a row's number gives the token of the row.</summary>
    const int MemberReferenceTable = 0x0A000000, GenericMethodTable = 0x2B000000;

    /// <summary>Compiles all code that comes with the program, on a thread with the lowest priority.</summary>
    public static void Start()
    {
        if (Assembly.GetEntryAssembly() is not { } program)
            return;
        var thread = new Thread(() =>
        {
            if (!IsCompiled(program))
                Compile(program, [SkippedLibrary]);
        })
        {
            Name = "precompiler",
            IsBackground = true, Priority = ThreadPriority.Lowest,
        };
        thread.Start();
    }

    /// <summary>Whether the program's file contains machine code already, as in a published app.</summary>
    static bool IsCompiled(Assembly program)
    {
        try
        {
            using var file = new PEReader(File.OpenRead(program.Location));
            return file.PEHeaders.CorHeader is { ManagedNativeHeaderDirectory.Size: > 0 };
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or ArgumentException or BadImageFormatException)
        {
            return false;
        }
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

        // Generic code is compiled for each use, and these tables list the uses.
        Compile(assembly.ManifestModule, MemberReferenceTable);
        Compile(assembly.ManifestModule, GenericMethodTable);

        foreach (var name in assembly.GetReferencedAssemblies())
            if (!IsSystemLibrary(name.Name!) && seen.Add(name.Name!))
                Compile(Assembly.Load(name), seen);
    }

    /// <summary>
    /// The libraries of .NET are already compiled. In a self-contained app, they are in the same folder as the others.
    /// </summary>
    static bool IsSystemLibrary(string library) =>
        library.Split('.')[0] is "System" or "Microsoft" or "WindowsBase" or "mscorlib" or "netstandard";

    /// <summary>Compiles the generic methods, and the methods of generic types, that a module's table lists.</summary>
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
                // Inside generic code, the types are only known when the code is called.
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
                RuntimeHelpers.PrepareMethod(
                    method.MethodHandle,
                    [.. typeArguments.Concat(methodArguments).Select(t => t.TypeHandle)]);
            }
            else
            {
                RuntimeHelpers.PrepareMethod(method.MethodHandle);
            }
        }
        catch (Exception e) when (e is not OutOfMemoryException)
        {
            // The caller of the method will get the error.
        }
    }
}
