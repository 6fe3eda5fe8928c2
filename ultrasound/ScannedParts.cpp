#include "ultrasound/ScannedParts.h"

#include "engine/MeshCollider.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"
#include "engine/Tasks.h"
#include "ultrasound/UltrasoundLayers.h"

#include <set>
#include <utility>

namespace Brantor::Ultrasound {

using namespace Engine;

namespace {

Color ColorOf(const Material::ValuesByName& values, const std::string& name, const Color& otherwise) {
    const auto found = values.find(name);
    const Vector4* color = found == values.end() ? nullptr : std::get_if<Vector4>(&found->second);
    return color ? Color{color->r, color->g, color->b, color->a} : otherwise;
}

/// Its surface may say more than its system.
ScannedParts::Look LookOf(const MeshRenderer& part) {
    constexpr Color SoftTissue{0.34f, 0.29f, 0.1f};
    const Color ofSystem = ColorOf(part.Properties(), "_CapColor", SoftTissue);
    const bool isPicked = part.Float("_USSelected") != 0;
    if (!part.Material())
        return {ofSystem, Color::White(), isPicked};
    const Material::ValuesByName& surface = part.Material()->Values();
    return {ColorOf(surface, "_Sound", ofSystem), ColorOf(surface, "color", Color::White()), isPicked};
}

} // namespace

bool ScannedParts::Refresh() {
    const std::uint64_t changes = Runtime::Current().Scene().VisibleChanges();
    if (std::exchange(_seenChanges, changes) == changes && !_preparation)
        return false;
    TakePrepared();
    std::vector<CutPart> parts;
    std::vector<Look> looks;
    std::set<Tree> unknown;
    std::map<Tree, std::shared_ptr<const WeldedMesh>> used;
    for (const MeshRenderer* renderer : MeshRenderer::All()) {
        const int layer = renderer->Object().Layer();
        if ((Layers::Cut >> layer & 1) == 0)
            continue;
        const Handle<MeshCollider> collider = renderer->Object().Get<MeshCollider>();
        if (!collider || !collider->Tree())
            continue;
        const auto prepared = _meshes.find(collider->Tree());
        if (prepared == _meshes.end()) {
            unknown.insert(collider->Tree());
            continue;
        }
        used.insert(*prepared);
        if (!prepared->second) // its preparation has failed
            continue;
        const Look look = LookOf(*renderer);
        if (look.tissue.a == 0) // hair, which no machine shows
            continue;
        parts.push_back({prepared->second, renderer->Transform().WorldMatrix(), layer == Layers::Skin});
        looks.push_back(look);
    }
    _meshes = std::move(used);
    if (!_preparation && !unknown.empty())
        Prepare({unknown.begin(), unknown.end()});
    if (parts == _parts && looks == _looks)
        return false;
    _parts = std::move(parts);
    _looks = std::move(looks);
    return true;
}

void ScannedParts::TakePrepared() {
    if (!_preparation || !_preparation->end.HasHappened())
        return;
    for (std::size_t i = 0; i < _preparation->trees.size(); ++i)
        _meshes.emplace(_preparation->trees[i], _preparation->meshes[i]);
    _preparation.reset();
}

void ScannedParts::Prepare(std::vector<Tree> trees) {
    _preparation = std::make_shared<Preparation>();
    _preparation->trees = std::move(trees);
    _preparation->meshes.resize(_preparation->trees.size());
    Tasks& tasks = Runtime::Current().Tasks();
    _preparation->end = tasks.Run([preparation = _preparation, &tasks] {
        tasks.Share(int(preparation->trees.size()), [&preparation](int i) {
            preparation->meshes[i] = std::make_shared<const WeldedMesh>(*preparation->trees[i]);
        });
    });
}

} // namespace Brantor::Ultrasound
