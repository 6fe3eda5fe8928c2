/*
 * Keeps the list of parts that can be cut, with their meshes, places and looks, in step with the
 * renderers of the scene. Refresh drives it: it looks again at renderers that have changed, takes
 * their welded meshes from a store or has them made in the background, and puts the pieces of a
 * solid side by side. _seen runs parallel to MeshRenderer::All(); _whole holds indices into it,
 * and _parts and _looks follow _whole one for one.
 */
#include "ultrasound/ScannedParts.h"

#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"
#include "engine/Tasks.h"
#include "engine/picking/MeshCollider.h"
#include "ultrasound/UltrasoundLayers.h"

#include <algorithm>
#include <set>
#include <utility>

namespace Brantor::Ultrasound {

using namespace Engine;

namespace {

// A value of another type than Vector4 counts as missing.
std::uint32_t ColorOf(const Material::ValuesByName& values, const std::string& name,
                      std::uint32_t otherwise) {
    const auto found = values.find(name);
    const Vector4* color = found == values.end() ? nullptr : std::get_if<Vector4>(&found->second);
    return color ? Color{color->r, color->g, color->b, color->a}.Packed() : otherwise;
}

/// Its surface may say more than its system.
ScannedParts::Look LookOf(const MeshRenderer& part) {
    // The later source wins: this default, then the renderer's _CapColor, then the material's
    // _Sound.
    const Color SoftTissue{0.34f, 0.29f, 0.1f};
    ScannedParts::Look look{.tissue = ColorOf(part.Properties(), "_CapColor", SoftTissue.Packed()),
                            .color = Color::White().Packed(),
                            .isPicked = part.Float("_USSelected") != 0};
    if (part.Material()) {
        const Material::ValuesByName& surface = part.Material()->Values();
        look.tissue = ColorOf(surface, "_Sound", look.tissue);
        const std::uint32_t within = ColorOf(part.Properties(), "_Within", 0);
        look.filling = ColorOf(surface, "_Filling", within);
        // A surface with a _Filling of its own doesn't count as lying in a cavity, even if _Within
        // is set.
        look.isInCavity = within != 0 && !surface.contains("_Filling");
        look.color = ColorOf(surface, "color", look.color);
    }
    return look;
}

/// Hair, which no machine shows.
bool IsUnheard(const ScannedParts::Look& look) { return look.tissue >> 24 == 0; }

} // namespace

// Without a tree a renderer never becomes a part. Its number and layer are noted all the same, so
// that Refresh can pass over it until one of them changes. The mesh stays empty here; FindMeshes
// fills it in.
ScannedParts::Seen ScannedParts::See(const MeshRenderer& renderer) {
    Seen seen{renderer.LookNumber(), renderer.Object().Layer(), &renderer.Solid(), {}, nullptr, nullptr};
    if ((Layers::Cut >> seen.layer & 1) == 0)
        return seen;
    seen.look = LookOf(renderer);
    const Handle<MeshCollider> collider = renderer.Object().Get<MeshCollider>();
    if (collider && !IsUnheard(seen.look))
        seen.tree = collider->Tree();
    return seen;
}

// True when parts or looks differ from those of the last call.
bool ScannedParts::Refresh() {
    const std::uint64_t changes = Runtime::Current().Scene().VisibleChanges();
    // While meshes are being made it goes on even if the scene stands still, or it would miss
    // their end.
    if (std::exchange(_seenChanges, changes) == changes && !_preparation)
        return false;
    const std::vector<MeshRenderer*>& renderers = MeshRenderer::All();
    bool areNew = _seen.size() != renderers.size() || (_preparation && _preparation->end.HasHappened());
    _seen.resize(renderers.size());
    for (std::size_t i = 0; i < _seen.size(); ++i) {
        const MeshRenderer& renderer = *renderers[i];
        if (_seen[i].number == renderer.LookNumber() && _seen[i].layer == renderer.Object().Layer())
            continue;
        _seen[i] = See(renderer);
        areNew = true;
    }
    // The renderers and their looks are the same as before, so _whole still fits and only the
    // matrices can differ.
    if (!areNew)
        return Move();
    FindMeshes();
    JoinPieces();

    std::vector<CutPart> parts;
    std::vector<Look> looks;
    parts.reserve(_parts.size());
    looks.reserve(_looks.size());
    const SceneObject* solid = nullptr;
    std::size_t first = 0; // piece of this solid
    for (const std::size_t i : _whole) {
        const Seen& seen = _seen[i];
        // JoinPieces has put the pieces of a solid next to each other, so a look at the one before
        // is enough.
        const bool isFurtherPiece = std::exchange(solid, seen.solid) == seen.solid;
        parts.push_back({seen.mesh, renderers[i]->Transform().WorldMatrix(), seen.layer == Layers::Skin,
                         seen.look.filling, isFurtherPiece, seen.look.isInCavity});
        looks.push_back(seen.look);
        if (!isFurtherPiece)
            first = looks.size() - 1;
        // A solid counts as picked when any piece is, and its first piece tells: of three pieces
        // with only the third picked, the first is marked too.
        looks[first].isPicked |= seen.look.isPicked;
    }
    // A change to a renderer that isn't cut, for example, ends here without news.
    if (parts == _parts && looks == _looks)
        return false;
    _parts = std::move(parts);
    _looks = std::move(looks);
    return true;
}

// The solid may be gone since the last Refresh, so its address is only compared with those of
// present ones before it is used. An index past the end gives null, which matches none.
Handle<SceneObject> ScannedParts::ObjectOf(std::size_t part) const {
    const SceneObject* solid = part < _whole.size() ? _seen[_whole[part]].solid : nullptr;
    for (const MeshRenderer* renderer : MeshRenderer::All()) {
        if (&renderer->Solid() == solid)
            return const_cast<SceneObject&>(*solid);
    }
    return nullptr;
}

bool ScannedParts::Move() {
    bool haveMoved = false;
    for (std::size_t i = 0; i < _whole.size(); ++i) {
        const Matrix4& toWorld = MeshRenderer::All()[_whole[i]]->Transform().WorldMatrix();
        // No early way out after the first that moved: every matrix has to be taken over.
        haveMoved |= std::exchange(_parts[i].toWorld, toWorld) != toWorld;
    }
    return haveMoved;
}

void ScannedParts::FindMeshes() {
    // The results may be read only once the task has ended, as it writes to them until then.
    if (_preparation && _preparation->end.HasHappened()) {
        for (std::size_t i = 0; i < _preparation->trees.size(); ++i)
            _meshes.emplace(_preparation->trees[i], _preparation->meshes[i]);
        _preparation.reset();
    }
    // Meshes that no renderer uses any longer are dropped with the old map.
    std::map<Tree, std::shared_ptr<const WeldedMesh>> used;
    std::set<Tree> missing;
    for (Seen& seen : _seen) {
        if (!seen.tree)
            continue;
        const auto found = _meshes.find(seen.tree);
        if (found == _meshes.end()) {
            missing.insert(seen.tree);
        } else {
            seen.mesh = found->second;
            used.insert(*found);
        }
    }
    _meshes = std::move(used);
    // One preparation runs at a time. What is missing meanwhile gets its turn when that one ends,
    // since Refresh then comes here again.
    if (!_preparation && !missing.empty())
        Prepare({missing.begin(), missing.end()});
}

void ScannedParts::JoinPieces() {
    std::map<const SceneObject*, std::size_t> firstPieces;
    std::set<const SceneObject*> unfinished;
    _whole.clear();
    for (std::size_t i = 0; i < _seen.size(); ++i) {
        if (!_seen[i].tree)
            continue;
        firstPieces.try_emplace(_seen[i].solid, i);
        _whole.push_back(i);
        if (!_seen[i].mesh)
            unfinished.insert(_seen[i].solid);
    }
    // A solid with a piece that still lacks its mesh is left out whole, rather than shown with a
    // gap.
    std::erase_if(_whole, [&](std::size_t i) { return unfinished.contains(_seen[i].solid); });
    // Solids keep the order of their first pieces: pieces of A, B, A at 0, 1, 2 become 0, 2, 1.
    std::ranges::stable_sort(_whole, {}, [&](std::size_t i) { return firstPieces.at(_seen[i].solid); });
}

void ScannedParts::Prepare(std::vector<Tree> trees) {
    _preparation = std::make_shared<Preparation>();
    _preparation->trees = std::move(trees);
    _preparation->meshes.resize(_preparation->trees.size());
    Tasks& tasks = Runtime::Current().Tasks();
    // The task holds the preparation too, so it outlasts this object if need be. The meshes have
    // their full size beforehand, so each job writes to a place of its own.
    _preparation->end = tasks.Run([preparation = _preparation, &tasks] {
        tasks.Share(int(preparation->trees.size()), [&preparation](int i) {
            preparation->meshes[i] = std::make_shared<const WeldedMesh>(*preparation->trees[i]);
        });
    });
}

} // namespace Brantor::Ultrasound
