/*
 * Command-line entry that has a CatalogueBuilder read a list and then write the content into a
 * folder. The runtime is headless, draws nothing and lives until main returns, so the builder is
 * created and destroyed within its lifetime.
 */
#include "content/builder/CatalogueBuilder.h"
#include "engine/Runtime.h"
#include "engine/ui/Components.h"

#include <cstdio>
#include <cstdlib>
#include <exception>

// Makes the content that programs fetch: content-builder LIST FOLDER
int main(int count, char** words) try {
    // The program's own name counts too, so two arguments make three.
    if (count != 3) {
        std::fprintf(stderr, "content-builder LIST FOLDER\n");
        return 2;
    }
    const std::filesystem::path folder = words[2],
                                noSettings = std::filesystem::temp_directory_path() / "content-builder";
    Engine::RegisterInterfaceComponents();
    const Engine::Runtime runtime({.data = noSettings, .headless = true, .drawing = false});
    Content::CatalogueBuilder builder;
    if (!builder.Read(words[1]))
        return EXIT_FAILURE;
    const Engine::Result<> written = builder.Write(folder);
    if (!written)
        std::fprintf(stderr, "%s\n", written.Why().c_str());
    return written ? EXIT_SUCCESS : EXIT_FAILURE;
} catch (const std::exception& failure) { // a folder that can't be read or cleared
    std::fprintf(stderr, "%s\n", failure.what());
    return EXIT_FAILURE;
}
