/*
 * Times the busiest frame while a list of 1000 local scenes opens, and while it scrolls.
 * KeepThousandScenes is handed to the User to fill its folder, and the first run that needs the
 * User walks it to the list. Each run opens the list with a click on "Scenes" and leaves it with
 * another, so the next one starts from the same place.
 */
#include "benchmarks/Measure.h"
#include "benchmarks/User.h"

#include "core/app/Components.h"
#include "core/util/DICOMConstants.h"
#include "dicom/DICOMInformation.h"
#include "engine/Log.h"
#include "engine/Process.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"

#include <memory>
#include <random>

using namespace Engine;

namespace {

/// Noise, so that it takes as much room as one of a scan.
Picture Thumbnail() {
    constexpr int Side = 256;
    Picture picture{.width = Side, .height = Side};
    std::mt19937 random;
    // 262,144 bytes: every fourth is 255, the others are 0 to 15. The generator has its default
    // seed, so the picture is the same at each start.
    for (int i = 0; i < Side * Side * 4; ++i)
        picture.pixels.push_back(i % 4 == 3 ? 255 : std::uint8_t(random() % 16));
    return picture;
}

void KeepThousandScenes(const std::filesystem::path& user) {
    VolumeDatasetMetaData metaData;
    metaData.SetThumbnail(Thumbnail());
    // Made once for all scenes, as the picture is the costly part.
    const std::string text = ToJson(metaData);
    for (int i = 0; i < 1000; ++i) {
        const std::filesystem::path file =
            user / DICOMConstants::LOCAL_SCENES_LIBRARY / ("Scene " + std::to_string(i));
        // An empty file and its description beside it, such as "Scene 7" and "Scene 7.metadata".
        Require(WriteFile(file, "") && WriteFile(file.string() + ".metadata", text), "There is room");
    }
}

const Measurements measurements([] {
    Log::SetSink([](Log::Level, const std::string&) {}); // a start writes about itself
    Brantor::RegisterAllComponents();
    std::unique_ptr<User> made; // only if something here is wanted
    const auto user = [&]() -> User& {
        if (!made) {
            made = std::make_unique<User>(FolderOfProgram() / "content", KeepThousandScenes);
            for (const char* step : {"click \"DICOM\"", "click \"Yes\"", "wait \"Scenes\"", "sleep 2"})
                made->Do(step);
        }
        return *made;
    };
    MeasurePart("files: most work in a frame as 1000 are listed", 16, 5, [&] {
        const double work = user().MostWorkIn([&] {
            user().Do("click \"Scenes\"");
            user().Settle();
        });
        user().Do("click \"Scenes\"");
        return work;
    });
    MeasurePart("files: most work in a frame as these scroll", 16, 5, [&] {
        user().Do("click \"Scenes\"");
        user().Do("hover 350,400");
        const double work = user().MostWorkIn([&] {
            // Slow turns, then faster ones, and a leap. The ten frames after each belong to what
            // is measured.
            for (const char* way : {"-1", "-1", "-1", "-20", "-400", "-20"}) {
                user().Do(std::string("wheel ") + way);
                user().Do("frames 10");
            }
        });
        user().Do("click \"Scenes\"");
        return work;
    });
    Log::SetSink({});
});

} // namespace
