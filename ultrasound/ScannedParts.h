#pragma once

#include "engine/Routine.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/TriangleTree.h"
#include "ultrasound/CrossSection.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

namespace Brantor::Ultrasound {

/// The parts in the scene that a scan plane may cut, and how they look there.
class ScannedParts {
public:
    /// Colours are packed ones.
    struct Look {
        std::uint32_t tissue = 0, filling = 0; // as `USSystemColor` has it; 0: no filling
        std::uint32_t color = 0;               // of its material
        bool isPicked = false;
        bool isInCavity = false; // as `CutPart` has it
        friend bool operator==(const Look&, const Look&) = default;
    };

    /// Looks around again. Whether anything is different from the last time. New parts join as soon as their
    /// meshes have been prepared, beside the frame loop.
    bool Refresh();
    const std::vector<CutPart>& Parts() const { return _parts; }
    /// Of each part.
    const std::vector<Look>& Looks() const { return _looks; }
    /// Whose surface it closes; null when that is gone.
    Engine::Handle<Engine::SceneObject> ObjectOf(std::size_t part) const;

private:
    using Tree = std::shared_ptr<const Engine::TriangleTree>;
    struct Preparation {
        std::vector<Tree> trees;
        std::vector<std::shared_ptr<const WeldedMesh>> meshes;
        Engine::Moment end;
    };

    /// What was found about a renderer. It holds until the renderer's look gets another number.
    struct Seen {
        std::uint64_t number = 0;
        int layer = 0;
        const Engine::SceneObject* solid = nullptr; // whose surface it closes; only ever compared
        Look look;
        Tree tree;                              // null: it isn't cut
        std::shared_ptr<const WeldedMesh> mesh; // null until it has been prepared
    };

    static Seen See(const Engine::MeshRenderer& renderer);
    /// Takes the places of the known parts. Whether any is another one.
    bool Move();
    /// Gives meshes to those that have been seen, and prepares what is missing.
    void FindMeshes();
    void Prepare(std::vector<Tree> trees);
    /// A liver may consist of several lobes that are open where they meet.
    void JoinPieces();

    std::vector<Seen> _seen;         // in the order of the renderers
    std::vector<std::size_t> _whole; // those that are cut, with the pieces of each solid side by side
    std::vector<CutPart> _parts;
    std::vector<Look> _looks;
    std::map<Tree, std::shared_ptr<const WeldedMesh>> _meshes;
    std::shared_ptr<Preparation> _preparation; // null: none is under way
    std::uint64_t _seenChanges = 0;
};

} // namespace Brantor::Ultrasound
