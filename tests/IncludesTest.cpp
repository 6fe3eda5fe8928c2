#include "engine/Text.h"
#include "engine/files/Files.h"
#include "tests/Paths.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

using namespace Engine;

namespace {

/// A file sees its own folder and all that lie lower; the first that fits is its own.
constexpr struct {
    std::string_view name;
    int height;
} Folders[] = {
    {"engine/", 0},
    {"core/app/", 13}, // starts everything
    {"core/", 1},
    {"accounts/web/", 2},
    {"accounts/settings/", 2},
    {"multiuser/wire/", 1}, // also what the service knows of rooms
    {"multiuser/bus/", 2},
    {"ui/lobby/", 5},
    {"ui/", 3},
    {"accounts/", 4},
    {"multiuser/", 4},
    // models, which know no windows
    {"anatomy/", 6},
    {"interaction/", 7},
    {"tools/", 8},
    {"scenes/", 9},
    {"dicom/", 9},
    {"ultrasound/", 9},
    {"quiz/", 9},
    // their windows
    {"tools_ui/", 10},
    {"anatomy_ui/", 11},
    {"dicom_ui/", 11},
    {"ultrasound_ui/", 11},
    {"quiz_ui/", 11},
    {"files_ui/", 11},
    {"modules/", 12},
    {"service/", 2},
    {"authoring/drawing/shapes/", 1},
    {"authoring/drawing/body/", 2},
    {"authoring/drawing/pictures/", 3},
    {"authoring/body/", 7},
    {"authoring/drawing/sample/", 8},
    {"authoring/builder/", 8},
    {"authoring/viewer/", 9},
};

/// Only models follow what others in the room do, and share what the user does; windows follow the models, so
/// that it reaches devices without them too.
constexpr std::string_view WithoutRoom[] = {"anatomy_ui/"};
constexpr std::string_view RoomHeaders[] = {"multiuser/bus/AllStateactions.h", "multiuser/bus/RoomActions.h"};

const auto* FolderOf(std::string_view file) {
    return std::ranges::find_if(Folders, [&](const auto& folder) { return file.starts_with(folder.name); });
}

bool MayInclude(std::string_view file, std::string_view header) {
    const auto *own = FolderOf(file), *other = FolderOf(header);
    if (own == std::end(Folders) || other == std::end(Folders))
        return false; // a new folder needs its place in the table
    const auto lies = [&](std::string_view folder) { return file.starts_with(folder); };
    if (std::ranges::any_of(WithoutRoom, lies) && std::ranges::count(RoomHeaders, header))
        return false;
    if (own == other) // what all windows of a module ask knows none of them
        return !file.starts_with("anatomy_ui/shell/") || header.starts_with("anatomy_ui/shell/");
    if (file.starts_with("service/")) // a program of its own; it writes the languages' files that others read
        return header.starts_with("engine/") || header.starts_with("core/content/") ||
               header.starts_with("multiuser/wire/");
    return other->height < own->height;
}

/// Libraries are wrapped in sources of the engine, the service and what makes content. X11's
/// headers, for one, turn `None` and `Success` into macros and break our enumerations.
bool MayIncludeLibrary(std::string_view file, std::string_view header) {
    const bool isStandard = header.find_first_of("./") == header.npos, isMath = header.starts_with("glm/");
    const bool wraps = file.starts_with("engine/") || file.starts_with("service/") ||
                       file.starts_with("authoring/drawing/pictures/") ||
                       file.starts_with("authoring/drawing/sample/") || file.starts_with("authoring/body/");
    const bool isWithinWrapper = file.starts_with("engine/xr/library/"); // nobody else includes its headers
    return isStandard || isMath || isWithinWrapper || (wraps && file.ends_with(".cpp"));
}

void Check(const std::string& file, const std::string& text) {
    constexpr std::string_view Own = "#include \"", Library = "#include <";
    for (const std::string_view line : Lines(text)) {
        if (line.starts_with(Own)) {
            const std::string_view header = SplitOnce(line.substr(Own.size()), '"').first;
            EXPECT_TRUE(MayInclude(file, header)) << file << " includes " << header;
        } else if (line.starts_with(Library)) {
            const std::string_view header = SplitOnce(line.substr(Library.size()), '>').first;
            EXPECT_TRUE(MayIncludeLibrary(file, header)) << file << " includes " << header;
        }
    }
}

} // namespace

TEST(Includes, PointDownwards) {
    using std::filesystem::recursive_directory_iterator;
    const std::filesystem::path root = TestData().parent_path().parent_path();
    const std::set<std::string> others = {"tests", "benchmarks", "build", ".git"};
    int files = 0;
    for (recursive_directory_iterator at(root), end; at != end; ++at) {
        const std::string file = at->path().lexically_relative(root).string();
        if (others.contains(file))
            at.disable_recursion_pending();
        if (!file.ends_with(".h") && !file.ends_with(".cpp"))
            continue;
        const Result<std::string> text = ReadFile(at->path());
        ASSERT_TRUE(text) << text.Why();
        Check(file, *text);
        ++files;
    }
    EXPECT_GT(files, 200);
}
