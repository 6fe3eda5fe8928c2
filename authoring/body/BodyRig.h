#pragma once

#include "authoring/body/RegionalViews.h"
#include "engine/drawing/Movement.h"

#include <memory>
#include <string>
#include <vector>

namespace Content {

/// Where two bones meet, and what turns there. Directions are those of the left side: x goes to the right, y
/// up and z to the front.
struct JointDescription {
    std::string name;
    std::string after; // the joint before it in the limb
    /// Ends in a round head at the other one. The joint turns around its middle.
    PartChoice head, socket;
    Engine::Vector3 axis{0};
    /// In place of this direction, the axis leads from the joint to where these two lie beside each other.
    std::vector<PartChoice> towards;
    /// In metres, what it also moves with each degree.
    Engine::Vector3 glide{0};
    /// Bones on both sides. Soft parts follow those that are nearer, unless `width` says in how many metres
    /// around the joint they bend.
    std::vector<PartChoice> before, behind;
    float width = 0;
    std::vector<PartChoice> stretches; // these reach straight from one side to the other, instead of bending
    std::vector<PartChoice> twists;    // these follow the more, the further along the axis they are
    RECORD(JointDescription, name, after, head, socket, axis, towards, glide, before, behind, width,
           stretches, twists)
};

/// A place that moves, and less so what lies around it.
struct PushDescription {
    std::string name;
    PartChoice around;                     // whose surrounding box it is that `at` and `reach` share
    Engine::Vector3 at{0.5f}, reach{0.5f}; // of its sides
    PartChoice moves;                      // without ids: all parts of the limb
    Engine::Vector3 shift{0};              // in metres, when it is moved wholly
    float scale = 1, turn = 0;             // turned around the vertical, in degrees
    /// Of a valve: how many metres its leaflets part in their middle.
    float opening = 0;
    RECORD(PushDescription, name, around, at, reach, moves, shift, scale, turn, opening)
};

/// What moves together, by a clip of its own.
struct LimbDescription {
    std::string name;
    std::string side; // "1": bones of the right side, whose joints are mirrored; "2": of the left
    std::vector<PartChoice> parts;
    std::vector<JointDescription> joints;
    std::vector<PushDescription> pushes;
    RECORD(LimbDescription, name, side, parts, joints, pushes)
};

/// How far a joint (in degrees) or a push (1 is wholly) has moved, at moments that lie evenly in the time.
struct MoveDescription {
    std::string limb, name;
    std::string to; // "0 130 0"
    RECORD(MoveDescription, limb, name, to)
};

/// The bones that move a body's parts, found between its own ones.
class BodyRig {
public:
    BodyRig(const std::vector<LimbDescription>& limbs, const BodySource& source, const BodyShapes& shapes);
    ~BodyRig();

    /// A template with an object for each limb, which plays a movement, and its bones below.
    std::string Template() const;
    bool Moves(const SourceItem& part) const { return LimbOf(part) != nullptr; }
    bool IsMovedBy(const SourceItem& part, const std::vector<MoveDescription>& moves) const;
    struct Skinned {
        Engine::MeshRef mesh;
        std::vector<std::string> bones; // their paths, in the order in which the skin counts them
    };
    /// For a mesh that lies where the part does in the body.
    Skinned WithSkin(const SourceItem& part, const Engine::Mesh& mesh) const;

    /// One limb's share in an action.
    Engine::Movement Move(const std::string& limb, const std::vector<MoveDescription>& moves,
                          float seconds) const;
    /// The part at a moment between 0 and 1.
    Engine::MeshRef Posed(const SourceItem& part, const Engine::MeshRef& mesh,
                          const std::vector<MoveDescription>& moves, float time) const;

private:
    class Limb;

    const Limb* LimbOf(const SourceItem& part) const;

    std::vector<std::unique_ptr<Limb>> _limbs;
};

} // namespace Content
