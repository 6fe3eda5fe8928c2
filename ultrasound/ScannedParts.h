#pragma once

#include "engine/MeshRenderer.h"
#include "engine/Routine.h"
#include "engine/TriangleTree.h"
#include "ultrasound/CrossSection.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

namespace Brantor::Ultrasound {

/// The parts in the scene that a scan plane may cut, and how they look there.
class ScannedParts {
public:
    struct Look {
        Engine::Color tissue; // as `USSystemColor` has it
        Engine::Color color;  // of its material
        bool isPicked;
        friend bool operator==(const Look&, const Look&) = default;
    };

    /// Looks around again. Whether anything is different from the last time. New parts join as soon as their
    /// meshes have been prepared, beside the frame loop.
    bool Refresh();
    const std::vector<CutPart>& Parts() const { return _parts; }
    /// Of each part.
    const std::vector<Look>& Looks() const { return _looks; }

private:
    using Tree = std::shared_ptr<const Engine::TriangleTree>;
    struct Preparation {
        std::vector<Tree> trees;
        std::vector<std::shared_ptr<const WeldedMesh>> meshes;
        Engine::Moment end;
    };

    void TakePrepared();
    void Prepare(std::vector<Tree> trees);

    std::vector<CutPart> _parts;
    std::vector<Look> _looks;
    std::map<Tree, std::shared_ptr<const WeldedMesh>> _meshes;
    std::shared_ptr<Preparation> _preparation; // null: none is under way
    std::uint64_t _seenChanges = 0;
};

} // namespace Brantor::Ultrasound
