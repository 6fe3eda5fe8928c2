/*
 * Builds content from the command line, in one of two ways. BuildList makes everything from a
 * list; BuildBody takes over an earlier build, makes a new body and replaces just what belongs to
 * it. Both work through a CatalogueBuilder and hand faults back as a Result, which main prints and
 * turns into the exit code, with 2 for wrong arguments.
 */
#include "authoring/body/BodyContent.h"
#include "authoring/builder/CatalogueBuilder.h"
#include "engine/Runtime.h"
#include "engine/ui/Components.h"
#include "engine/xr/Components.h"

#include <cstdio>
#include <cstdlib>
#include <exception>
#include <string_view>

using namespace Engine;

namespace {

using Path = std::filesystem::path;

// The components are registered and the engine runs before Read, because templates are checked
// against the current engine's scene. `runtime` is not used by name but has to outlive the
// reading. With faults in the list nothing is written.
Result<> BuildList(const Path& list, const Path& folder) {
    RegisterInterfaceComponents();
    RegisterHeadsetComponents();
    const Path noSettings = std::filesystem::temp_directory_path() / "content-builder";
    const Runtime runtime({.data = noSettings, .headless = true, .drawing = false});
    Content::CatalogueBuilder builder;
    return builder.Read(list) ? builder.Write(folder) : Error("The content has faults");
}

constexpr const char *English = "texts/English.xml", *Latin = "texts/Latin.xml";

// Takes what the new body has to fit from the content that was taken over, so it has to run before
// Replace and SetFile change that content.
Result<Content::BodySurroundings> SurroundingsIn(const Content::CatalogueBuilder& builder) {
    const Result<Content::Surfaces> surfaces = builder.ReadSurfaces();
    if (!surfaces)
        return Error(surfaces.Why());
    return Content::BodySurroundings{*surfaces, builder.File(English), builder.File(Latin),
                                     builder.Asset("Assets/Deseases.xml"),
                                     builder.Labelled(Content::NamesLabel)};
}

/// Says how far it is, from 0 to 1, one number a line.
Result<> BuildBody(const Path& source, const Path& built, const Path& folder) {
    Content::CatalogueBuilder builder;
    if (Result<> taken = builder.TakeOver(built); !taken)
        return taken;
    const Result<Content::BodySurroundings> surroundings = SurroundingsIn(builder);
    if (!surroundings)
        return Error(surroundings.Why());
    const auto body = Content::MakeBodyContent(source, *surroundings, [](float share) {
        std::printf("%.2f\n", double(share));
        // Output into a pipe is buffered, so without this a program that follows the progress
        // would get the numbers late.
        std::fflush(stdout);
    });
    if (!body)
        return Error(body.Why());
    builder.Replace("body", body->assets);
    // With nothing microscopic the catalogue of the earlier build stays.
    if (!body->microscopic.empty())
        builder.Replace("microscopic", body->microscopic);
    builder.SetFile(English, body->english);
    builder.SetFile(Latin, body->latin);
    for (const auto& [language, questions] : body->questions)
        builder.SetFile(Path("quiz") / (language + ".xml"), questions);
    // These lines go to the error stream, so that standard output holds nothing but the progress.
    for (const std::string& lack : body->lacking)
        std::fprintf(stderr, "Info: %s\n", lack.c_str());
    return builder.Write(folder);
}

} // namespace

// Makes the content that programs fetch:
//     content-builder LIST FOLDER
// or takes over what was built, with another body from a folder as authoring/body/BodySource.h tells:
//     content-builder --body SOURCE BUILT FOLDER
int main(int count, char** words) try {
    // `count` includes the program's own name. The string_view makes this compare the text; two
    // plain pointers would be compared as addresses.
    const bool isBody = count == 5 && words[1] == std::string_view("--body");
    if (count != 3 && !isBody) {
        std::fprintf(stderr, "content-builder LIST FOLDER\ncontent-builder --body SOURCE BUILT FOLDER\n");
        return 2;
    }
    const Result<> done = isBody ? BuildBody(words[2], words[3], words[4]) : BuildList(words[1], words[2]);
    if (!done)
        std::fprintf(stderr, "%s\n", done.Why().c_str());
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
} catch (const std::exception& failure) { // a folder that can't be read or cleared
    std::fprintf(stderr, "%s\n", failure.what());
    return EXIT_FAILURE;
}
