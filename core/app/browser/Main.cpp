/*
 * Starts the program in a browser page: it parses the page's words into options, registers the
 * components, creates the application in the runtime's scene and then lets the page run it.
 */
#include "core/app/Components.h"
#include "core/app/Options.h"
#include "engine/browser/Page.h"

#include <cstdio>
#include <cstdlib>
#include <exception>

using namespace Brantor;
using namespace Engine;

// With arguments it would never be called.
int main() try {
    const Result<Options> options = Options::Parse(WordsOfPage());
    if (!options) {
        // Status 2 sets unusable options apart from an exception, which ends with EXIT_FAILURE.
        std::fprintf(stderr, "%s\n", options.Why().c_str());
        return 2;
    }
    RegisterAllComponents();
    auto* runtime = new Runtime(options->engine); // lives as long as the page
    AppManager::Create(runtime->Scene(), options->application);
    RunInPage(*runtime);
    return EXIT_SUCCESS;
} catch (const std::exception& failure) {
    std::fprintf(stderr, "%s\n", failure.what());
    return EXIT_FAILURE;
}
