#include "authoring/body/BodySource.h"
#include "authoring/drawing/body/Body.h"
#include "authoring/drawing/body/Brainstem.h"
#include "authoring/drawing/body/Muscles.h"
#include "authoring/drawing/body/Nerves.h"
#include "authoring/drawing/body/Osteon.h"
#include "authoring/drawing/body/Proportions.h"
#include "authoring/drawing/body/RenalCorpuscle.h"
#include "authoring/drawing/body/SkinColors.h"
#include "authoring/drawing/body/Viscera.h"
#include "authoring/drawing/sample/SampleList.h"
#include "authoring/drawing/sample/SampleModel.h"
#include "authoring/drawing/shapes/Parallel.h"
#include "engine/files/Files.h"

#include <cstdio>
#include <cstdlib>
#include <set>

using namespace Drawing;

namespace {

constexpr float Cell = 0.2f, MuscleCell = 0.3f, SkinCell = 0.35f; // centimetres

constexpr Region SoftRegions[] = {
    {"skin",
     [](float) {
         Parts skins(2);
         Parallel(2, [&](int i) {
             skins[std::size_t(i)] = i == 0 ? MakeColoredSkin(SkinCell, Sex::Male, "15M00010")
                                            : MakeColoredSkin(SkinCell, Sex::Female, "15F00010");
         });
         return skins;
     }},
    {"muscles", [](float) { return MakeMuscles(MuscleCell); }},
    {"organs", MakeViscera},
    {"nerves", MakeNerves},
};

/// All regions, where none is named.
Parts MakeSample(const std::set<std::string_view>& names) {
    Parts parts;
    for (const std::span<const Region> regions : {FirmRegions(), std::span<const Region>(SoftRegions)}) {
        for (const Region& region : regions) {
            if (names.empty() || names.contains(region.name))
                Append(parts, region.make(Cell));
        }
    }
    GiveProportions(parts);
    return parts;
}

Engine::Result<> WriteMeshes(const Parts& parts, const std::filesystem::path& folder) {
    std::vector<Engine::Result<>> written(parts.size());
    Parallel(int(parts.size()), [&](int i) {
        const Part& part = parts[std::size_t(i)];
        written[std::size_t(i)] =
            Engine::WriteFile(folder / "meshes" / MeshFileOf(part.id), ToSampleModel(part));
    });
    for (Engine::Result<>& result : written) {
        if (!result)
            return std::move(result);
    }
    return {};
}

Engine::Result<> WriteBody(const std::filesystem::path& table, const std::filesystem::path& folder,
                           const std::set<std::string_view>& regions) {
    const Engine::Result<Content::BodySource> source = Content::BodySource::Read(table);
    if (!source)
        return Engine::Error(source.Why());
    const Parts parts = MakeSample(regions);
    std::set<std::string> drawn;
    for (const Part& part : parts) {
        if (!drawn.insert(part.id).second)
            return Engine::Error(part.id + " is drawn twice");
    }
    const Engine::Result<std::string> list =
        ListSample(*source, drawn, regions.empty() ? Extent::Whole : Extent::Some);
    if (!list)
        return Engine::Error(list.Why());
    Engine::Result<> written = WriteMeshes(parts, folder);
    if (written)
        written = Engine::WriteFile(folder / "landmarks.tsv", ListLandmarks(parts));
    return written ? Engine::WriteFile(folder / "items.tsv", *list) : std::move(written);
}

Engine::Result<> WriteMicroscopicModels(const std::filesystem::path& table,
                                        const std::filesystem::path& folder) {
    const Engine::Result<std::string> list = Engine::ReadFile(table / "microscopic.tsv");
    if (!list)
        return Engine::Error(list.Why());
    Parts pieces = MakeOsteon();
    Append(pieces, MakeBrainstem());
    Append(pieces, MakeRenalCorpuscle());
    if (Engine::Result<> written = WriteMeshes(pieces, folder); !written)
        return written;
    return Engine::WriteFile(folder / "microscopic.tsv", *list);
}

} // namespace

// Writes the sample body, or some of its regions, as a folder that the content's builder reads:
// draw-body TABLE-FOLDER FOLDER [REGION...]
int main(int count, char** words) {
    if (count < 3) {
        std::fprintf(stderr, "draw-body TABLE-FOLDER FOLDER [REGION...]\n");
        return 2;
    }
    const std::set<std::string_view> regions(words + 3, words + count);
    // The list of the body's parts comes last: the build takes it as a sign that all is there.
    Engine::Result<> written = WriteMicroscopicModels(words[1], words[2]);
    if (written)
        written = WriteBody(words[1], words[2], regions);
    if (!written)
        std::fprintf(stderr, "%s\n", written.Why().c_str());
    return written ? EXIT_SUCCESS : EXIT_FAILURE;
}
