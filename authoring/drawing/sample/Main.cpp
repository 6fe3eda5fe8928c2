#include "authoring/body/BodySource.h"
#include "authoring/drawing/body/Body.h"
#include "authoring/drawing/body/Brainstem.h"
#include "authoring/drawing/body/Muscles.h"
#include "authoring/drawing/body/Nerves.h"
#include "authoring/drawing/body/Osteon.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Viscera.h"
#include "authoring/drawing/sample/SampleList.h"
#include "authoring/drawing/sample/SampleModel.h"
#include "authoring/drawing/shapes/Parallel.h"
#include "engine/Files.h"

#include <cstdio>
#include <cstdlib>
#include <set>

using namespace Drawing;

namespace {

constexpr float Cell = 0.2f, MuscleCell = 0.3f, SkinCell = 0.35f; // centimetres

Parts MakeSample() {
    Parts parts = MakeBody(Cell);
    parts.push_back({MakeSkin(SkinCell, Sex::Male), Tissue::Skin, "15M00010"});
    parts.push_back({MakeSkin(SkinCell, Sex::Female), Tissue::Skin, "15F00010"});
    Append(parts, MakeMuscles(MuscleCell));
    Append(parts, MakeViscera(Cell));
    Append(parts, JoinNerves(MakeNerves(Cell)));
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

Engine::Result<> WriteBody(const std::filesystem::path& table, const std::filesystem::path& folder) {
    const Engine::Result<Content::BodySource> source = Content::BodySource::Read(table);
    if (!source)
        return Engine::Error(source.Why());
    const Parts parts = MakeSample();
    std::set<std::string> drawn;
    for (const Part& part : parts) {
        if (!drawn.insert(part.id).second)
            return Engine::Error(part.id + " is drawn twice");
    }
    const Engine::Result<std::string> list = ListSample(*source, drawn);
    if (!list)
        return Engine::Error(list.Why());
    if (Engine::Result<> written = WriteMeshes(parts, folder); !written)
        return written;
    return Engine::WriteFile(folder / "items.tsv", *list);
}

Engine::Result<> WriteMicroscopicModels(const std::filesystem::path& table,
                                        const std::filesystem::path& folder) {
    const Engine::Result<std::string> list = Engine::ReadFile(table / "microscopic.tsv");
    if (!list)
        return Engine::Error(list.Why());
    Parts pieces = MakeOsteon();
    Append(pieces, MakeBrainstem());
    if (Engine::Result<> written = WriteMeshes(pieces, folder); !written)
        return written;
    return Engine::WriteFile(folder / "microscopic.tsv", *list);
}

} // namespace

// Writes the sample body as a folder that the content's builder reads: draw-body TABLE-FOLDER FOLDER
int main(int count, char** words) {
    if (count != 3) {
        std::fprintf(stderr, "draw-body TABLE-FOLDER FOLDER\n");
        return 2;
    }
    // The list of the body's parts comes last: the build takes it as a sign that all is there.
    Engine::Result<> written = WriteMicroscopicModels(words[1], words[2]);
    if (written)
        written = WriteBody(words[1], words[2]);
    if (!written)
        std::fprintf(stderr, "%s\n", written.Why().c_str());
    return written ? EXIT_SUCCESS : EXIT_FAILURE;
}
