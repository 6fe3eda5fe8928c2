/*
 * Turns the command line into either a content check or a run of the application. Component types
 * are registered before both, and a requested restart begins only after the old runtime is gone.
 * Words that can't be parsed end the program with code 2, a caught exception with EXIT_FAILURE.
 */
#include "core/Authoring.h"
#include "core/app/Components.h"
#include "core/app/Options.h"
#include "engine/Process.h"
#include "engine/files/Assets.h"

#include <cstdio>
#include <cstdlib>
#include <exception>

using namespace Brantor;
using namespace Engine;

namespace {

int CheckContent(const std::filesystem::path& data) {
    Runtime runtime({.data = data, .headless = true, .drawing = false});
    bool isSound = true;
    for (const std::string& path : runtime.Assets().DocumentsIn("templates")) {
        const std::string name = std::filesystem::path(path).stem();
        const Template found = runtime.Assets().Template(name);
        // isSound stands last so that Check still runs after an earlier template has failed; one
        // pass then covers them all.
        isSound = found && found.Check(runtime.Scene()) && isSound;
    }
    return isSound ? EXIT_SUCCESS : EXIT_FAILURE;
}

} // namespace

int main(int count, char** words) try {
    const Result<Options> options = Options::Parse({words + 1, words + count});
    if (!options) {
        std::fprintf(stderr, "%s\n", options.Why().c_str());
        return 2;
    }
    RegisterAllComponents();
    if (options->checksContent)
        return CheckContent(options->engine.data);
    // Lives outside the block because it is still the answer if BeginAnew returns.
    int code = EXIT_SUCCESS;
    {
        Runtime runtime(options->engine);
        runtime.Single<Authoring>()->hasPhotoBooth = options->hasPhotoBooth;
        AppManager::Create(runtime.Scene(), options->application);
        code = runtime.Run();
        if (!runtime.ShallRestart())
            return code;
    } // all files and the window are let go
    BeginAnew(Options::ForRestart({words, words + count}));
    return code;
} catch (const std::exception& failure) { // there is no window, or no place for the data
    std::fprintf(stderr, "%s\n", failure.what());
    return EXIT_FAILURE;
}
