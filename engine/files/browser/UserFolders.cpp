/*
 * Lets the user pick a folder and copies from it into the page's file system in memory, and hands
 * pictures out as downloads. AskForFolder puts its two actions into waiting and starts PickFolder;
 * the browser's answer comes later through FolderPicked, which takes the actions out again and
 * posts a task that calls one of them. Both strings empty mean cancelled, a non-empty trouble
 * means failure.
 */
#include "engine/files/UserFolders.h"

#include "engine/Runtime.h"
#include "engine/Tasks.h"

#include <emscripten/emscripten.h>

#include <cstdlib>
#include <memory>
#include <utility>

// clang-format off
EM_JS(void, PickFolder, (const char* place), {
    const copies = UTF8ToString(place);
    const taken = text => {
        const size = lengthBytesUTF8(text) + 1, copy = _malloc(size);
        stringToUTF8(text, copy, size);
        return copy;
    };
    const end = (folder, trouble) => _FolderPicked(taken(folder), taken(trouble));
    const input = document.createElement("input");
    input.type = "file";
    input.webkitdirectory = true;
    input.multiple = true; // some phones offer files alone
    input.oncancel = () => end("", "");
    input.onchange = async () => {
        try {
            // A picked Scans/a.dcm has two parts, Scans and a.dcm. Files chosen singly have no
            // relative path and are treated as if in a folder named Files.
            const files = [...input.files], parts = file => (file.webkitRelativePath || "Files/" + file.name).split("/");
            const folder = copies + "/" + (files.length > 0 ? parts(files[0])[0] : "");
            FS.mkdirTree(folder);
            for (const file of files.filter(file => parts(file).length === 2))
                FS.writeFile(folder + "/" + file.name, new Uint8Array(await file.arrayBuffer()), {canOwn: true});
            // One picture from the folders inside, as on a disc, tells that they have some.
            const Most = 1000;
            for (const file of files.filter(file => parts(file).length > 2).slice(0, Most)) {
                // DICOM files have these four letters after a preamble of 128 bytes. DICOMDIR has
                // them too but is an index, not a picture.
                if (await file.slice(128, 132).text() !== "DICM" || file.name === "DICOMDIR")
                    continue;
                const inside = copies + "/" + parts(file).slice(0, -1).join("/");
                FS.mkdirTree(inside);
                FS.writeFile(inside + "/" + file.name, new Uint8Array(await file.arrayBuffer()), {canOwn: true});
                break;
            }
            end(folder, "");
        } catch (failure) {
            end("", "The folder can’t be read: " + failure.message);
        }
    };
    input.click();
});
// clang-format on

namespace Engine {

namespace {

constexpr const char* Copies = "/chosen"; // outside what the browser keeps

struct Waiting {
    Action<const Result<std::filesystem::path>&> onChosen;
    Action<> onCancelled;
};
Waiting waiting;

} // namespace

std::filesystem::path HomeFolder() { return "/"; }

bool SeesUserFolders() { return false; }

void AskForFolder(Action<const Result<std::filesystem::path>&> onChosen, Action<> onCancelled) {
    // The former copy goes first, or its files would fill memory beside the new ones and mix with
    // a folder of the same name.
    ForgetCopiedFolder();
    waiting = {std::move(onChosen), std::move(onCancelled)};
    PickFolder(Copies);
}

void ForgetCopiedFolder() {
    std::error_code missing;
    std::filesystem::remove_all(Copies, missing);
}

Result<std::string> KeepPicture(const std::string& name, std::string_view content) {
    // Only the main thread has the document, and this call waits for it, so the pointers stay
    // valid; slice copies the bytes out of the program's memory.
    MAIN_THREAD_EM_ASM(
        {
            const link = document.createElement("a");
            link.href = URL.createObjectURL(new Blob([HEAPU8.slice($1, $1 + $2)]));
            link.download = UTF8ToString($0);
            link.click();
            URL.revokeObjectURL(link.href);
        },
        name.c_str(), content.data(), content.size());
    return name;
}

} // namespace Engine

/// Called by the page, between two frames.
extern "C" EMSCRIPTEN_KEEPALIVE void FolderPicked(char* folder, char* trouble) {
    using namespace Engine;
    // Copied before the buffers, which PickFolder got from _malloc, are freed.
    const std::string chosen = folder, why = trouble;
    std::free(folder);
    std::free(trouble);
    Runtime::Current().Tasks().Post([chosen, why, ended = std::exchange(waiting, {})] {
        if (!why.empty())
            ended.onChosen(Error(why));
        else if (chosen.empty())
            ended.onCancelled();
        else
            ended.onChosen(std::filesystem::path(chosen));
    });
}
