using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Frolix.Engine;

/// <summary>The system's dialogs for choosing files.</summary>
public interface IFileDialogs
{
    /// <summary>Lets the user choose a file. Empty if the user cancels, null if the system can't show the dialog.</summary>
    /// <param name="kind">The name for this kind of file in the dialog, such as "Pictures".</param>
    /// <param name="extensions">The allowed extensions without dots, such as "png", "jpg".</param>
    Task<string?> ChooseFile(string kind, params string[] extensions);

    /// <summary>Lets the user choose a name and folder for a new file. Returns the same as <see cref="ChooseFile"/>.</summary>
    /// <param name="name">The suggested name, with its extension.</param>
    Task<string?> ChooseNewFile(string kind, string name) => Task.FromResult<string?>(null);

    /// <summary>Lets the user choose a folder. Returns the same as <see cref="ChooseFile"/>.</summary>
    Task<string?> ChooseFolder() => Task.FromResult<string?>(null);
}

/// <summary>For an app without a window. It can't show dialogs.</summary>
public sealed class NoFileDialogs : IFileDialogs
{
    public Task<string?> ChooseFile(string kind, params string[] extensions) => Task.FromResult<string?>(null);
}

sealed unsafe class SdlFileDialogs(SDL_Window* window) : IFileDialogs
{
    public Task<string?> ChooseFile(string kind, params string[] extensions)
    {
        var dialog = new PendingDialog(kind, string.Join(';', extensions));
        SDL_ShowOpenFileDialog(
            &HandleAnswer, GCHandle.ToIntPtr(GCHandle.Alloc(dialog)),
            window, dialog.Filter, 1, (byte*)null, false);
        return dialog.Chosen.Task;
    }

    public Task<string?> ChooseNewFile(string kind, string name)
    {
        var dialog = new PendingDialog(kind, Path.GetExtension(name).TrimStart('.'));
        SDL_ShowSaveFileDialog(&HandleAnswer, GCHandle.ToIntPtr(GCHandle.Alloc(dialog)), window, dialog.Filter, 1, name);
        return dialog.Chosen.Task;
    }

    public Task<string?> ChooseFolder()
    {
        var dialog = new PendingDialog("", "");
        SDL_ShowOpenFolderDialog(&HandleAnswer, GCHandle.ToIntPtr(GCHandle.Alloc(dialog)), window, (byte*)null, false);
        return dialog.Chosen.Task;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void HandleAnswer(nint state, byte** files, int _)
    {
        var handle = GCHandle.FromIntPtr(state);
        var dialog = (PendingDialog)handle.Target!;
        handle.Free();
        if (files == null)
            Log.Warning($"No file can be chosen: {SDL_GetError()}");
        var chosen = files == null ? null : Marshal.PtrToStringUTF8((nint)files[0]) ?? "";
        dialog.Chosen.TrySetResult(chosen);
        dialog.Dispose();
    }

    /// <summary>A dialog that is still open. The system reads the filter until the dialog is closed.</summary>
    sealed class PendingDialog : IDisposable
    {
        public readonly TaskCompletionSource<string?> Chosen = new(TaskCreationOptions.RunContinuationsAsynchronously);
        public readonly SDL_DialogFileFilter* Filter;

        public PendingDialog(string kind, string pattern)
        {
            Filter = (SDL_DialogFileFilter*)NativeMemory.Alloc((nuint)sizeof(SDL_DialogFileFilter));
            *Filter = new SDL_DialogFileFilter
            {
                name = (byte*)Marshal.StringToCoTaskMemUTF8(kind),
                pattern = (byte*)Marshal.StringToCoTaskMemUTF8(pattern),
            };
        }

        public void Dispose()
        {
            Marshal.FreeCoTaskMem((nint)Filter->name);
            Marshal.FreeCoTaskMem((nint)Filter->pattern);
            NativeMemory.Free(Filter);
        }
    }
}
