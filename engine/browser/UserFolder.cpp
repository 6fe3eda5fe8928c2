/*
 * Lets the user pick a folder in the browser and copies its files into Emscripten's file system,
 * where they can be read by path. `AskForUserFolder` removes the earlier copy, stores the two
 * callbacks and opens the picker. The script later calls `EndUserFolder`, which posts a task that
 * calls one of them. One request is remembered at a time: another replaces the callbacks of the
 * one before.
 */
#include "engine/UserFolder.h"

#include "engine/Runtime.h"
#include "engine/Tasks.h"

#include <emscripten/emscripten.h>

#include <memory>

// clang-format off
EM_JS(void, PickUserFolder, (const char* place), {
    const copies = UTF8ToString(place);
    const taken = text => {
        const size = lengthBytesUTF8(text) + 1, copy = _malloc(size);
        stringToUTF8(text, copy, size);
        return copy;
    };
    const end = (folder, trouble) => _EndUserFolder(taken(folder), taken(trouble));
    const input = document.createElement("input");
    input.type = "file";
    input.webkitdirectory = true;
    input.oncancel = () => end("", "");
    input.onchange = async () => {
        try {
            const files = [...input.files], parts = file => file.webkitRelativePath.split("/");
            const folder = copies + "/" + (files.length > 0 ? parts(files[0])[0] : "");
            FS.mkdirTree(folder);
            // Takes the files directly in the folder: "scans/a.dcm" has two parts and is copied,
            // "scans/old/b.dcm" has three and is left out.
            for (const file of files.filter(file => parts(file).length === 2))
                FS.writeFile(folder + "/" + file.name, new Uint8Array(await file.arrayBuffer()), {canOwn: true});
            end(folder, "");
        } catch (failure) {
            end("", "The folder can't be read: " + failure.message);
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

bool SeesUserFolders() { return false; }

void AskForUserFolder(Action<const Result<std::filesystem::path>&> onChosen, Action<> onCancelled) {
    ForgetUserFolder();
    waiting = {std::move(onChosen), std::move(onCancelled)};
    PickUserFolder(Copies);
}

void ForgetUserFolder() {
    std::error_code missing;
    std::filesystem::remove_all(Copies, missing);
}

} // namespace Engine

extern "C" EMSCRIPTEN_KEEPALIVE void EndUserFolder(char* folder, char* trouble) {
    using namespace Engine;
    // The script made both strings with `_malloc`, so they are freed here, once the copies below
    // exist.
    const std::unique_ptr<char, decltype(&std::free)> ownFolder(folder, std::free),
        ownTrouble(trouble, std::free);
    const std::string chosen = folder, why = trouble;
    Runtime::Current().Tasks().Post([chosen, why, ended = std::exchange(waiting, {})] {
        if (!why.empty())
            ended.onChosen(Error(why));
        else if (chosen.empty())
            ended.onCancelled();
        else
            ended.onChosen(std::filesystem::path(chosen));
    });
}
