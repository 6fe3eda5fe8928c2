/*
 * Gives the limbs of a body bones and makes parts follow them. The constructor derives the bones
 * once from the shapes; after that, a vertex gets shares of these bones, and moves give each bone
 * a pose at a moment. These shares and poses are used in two ways: `WithSkin` and `Move` hand them
 * on as a skin and as tracks to be played, while `Posed` applies them to a mesh at once. Bones are
 * known by their index within the limb, and index 0 is the limb itself, which stays at rest.
 * `Template` writes the objects whose paths the skin and the tracks name.
 */
#include "authoring/body/BodyRig.h"

#include "authoring/body/JointFit.h"
#include "engine/Require.h"
#include "engine/Text.h"

#include <glm/gtc/matrix_transform.hpp>

#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>
#include <numeric>

using namespace Engine;

namespace Content {

namespace {

/// A joint bends in so many steps, each with a bone of its own, or soft parts would lose their thickness.
constexpr int Steps = 4;
// With the first that makes 33 keys in each track, evenly spaced.
constexpr int Moments = 32; // of a movement, besides the first

using Influences = std::vector<std::pair<std::size_t, float>>; // bones and their shares

// Anything outside 0 to 1 is clamped, so callers may pass raw ratios. It starts and ends level:
// 0.25 becomes about 0.16, while 0.5 stays.
float Smooth(float share) {
    share = std::clamp(share, 0.0f, 1.0f);
    return share * share * (3 - 2 * share);
}

// The diagonal of the bounds, so it doesn't matter which way a piece lies.
float WidthOf(const PlaceList& places) { return glm::length(BoundsOf(places).Size()); }

/// Softly from one given moment to the next.
float At(const std::string& numbers, float time) {
    std::vector<float> amounts;
    for (std::string_view number : Split(numbers, ' '))
        amounts.push_back(ParseFloat(number).value_or(0));
    // Time runs from 0 to 1 over all numbers. For "0 90 0" at 0.25 this is 0.5, halfway from the
    // first to the second, which gives 45. At 1 both indices are held at the last number. A single
    // number holds for the whole time.
    const float at = time * float(amounts.size() - 1);
    const std::size_t before = std::min(std::size_t(at), amounts.size() - 1);
    const std::size_t after = std::min(before + 1, amounts.size() - 1);
    return std::lerp(amounts[before], amounts[after], Smooth(at - float(before)));
}

/// At most four, the largest, as bytes.
BoneShares ToBytes(Influences influences) {
    // Sorted from the largest, so that cutting off after four loses the least. The shares are then
    // related to the sum of those that are left.
    std::ranges::sort(influences, std::greater(), &Influences::value_type::second);
    influences.resize(std::min<std::size_t>(influences.size(), 4));
    float sum = 0;
    for (const auto& [bone, share] : influences)
        sum += share;
    BoneShares bytes;
    int left = 255;
    for (std::size_t i = influences.size(); i-- > 0;) { // what is lost in rounding goes to the largest
        bytes.bones[i] = std::uint8_t(influences[i].first);
        // Runs from the smallest to the largest, which takes the rest, so the bytes add up to
        // exactly 255: 0.5, 0.25 and 0.25 become 127, 64 and 64. The index fits into a byte
        // because the constructor of `BodyRig` limits the bones.
        bytes.shares[i] = std::uint8_t(i == 0 ? left : std::lround(255 * influences[i].second / sum));
        left -= bytes.shares[i];
    }
    return bytes;
}

// A parent stands before its children in the list, on which `MatricesAt` relies. Index 0 has
// itself as parent, so loops over children start at 1.
struct Bone {
    std::string name;
    std::size_t parent = 0; // the first one is the limb itself, and nobody's child
    Vector3 rest{0};        // in the body
};

/// How a bone has moved against its rest.
struct Pose {
    // The defaults mean no movement at all, so a bone that no move names keeps its rest.
    Vector3 shift{0};
    Quaternion turn{1, 0, 0, 0};
    float scale = 1;
};

bool Holds(const std::vector<PartChoice>& choices, const SourceItem& item) {
    return std::ranges::any_of(choices, [&](const PartChoice& choice) { return choice.Holds(item); });
}

/// The first is no number that a path begins with.
std::string PathOf(const std::vector<Bone>& bones, std::size_t bone) {
    // The limb itself gives an empty path and any other bone one with a slash in front. `WithSkin`
    // puts the limb's name before it, and `Move` cuts the slash off.
    return bone == 0 ? "" : PathOf(bones, bones[bone].parent) + "/" + bones[bone].name;
}

} // namespace

// The bones of one limb, with the joints and pushes that move them. It keeps a reference to its
// description and pointers to the joints and pushes in there, so the descriptions have to outlive
// the rig. After construction only the cache of shares changes, and that is guarded by a lock.
class BodyRig::Limb {
public:
    Limb(const LimbDescription& description, const BodySource& source, const BodyShapes& shapes)
        : _description(description), _places(source, shapes, description.side) {
        _bones.push_back({description.name});
        // In the order of the description: a joint finds the one it comes after only if that was
        // added before.
        for (const JointDescription& joint : description.joints)
            Add(joint);
        for (const PushDescription& push : description.pushes)
            Add(push);
    }

    const std::string& Name() const { return _description.name; }
    const std::vector<Bone>& Bones() const { return _bones; }
    bool HasJoints() const { return !_joints.empty(); }
    bool Holds(const SourceItem& part) const { return Content::Holds(_description.parts, part); }

    /// As `Follow`, which takes a while, but for a mesh that stays.
    std::shared_ptr<const std::vector<BoneShares>> SharesOf(const SourceItem& part,
                                                            const MeshRef& mesh) const {
        {
            // The lock isn't held during the calculation, so other meshes needn't wait. Two
            // threads may then work out the same mesh, which costs time but gives equal shares.
            // The mesh alone is the key, so it must not be used for different parts.
            const std::scoped_lock lock(_access);
            if (const auto known = _shares.find(mesh); known != _shares.end())
                return known->second;
        }
        std::vector<BoneShares> shares;
        for (const Influences& influences : Follow(part, *mesh))
            shares.push_back(ToBytes(influences));
        const std::scoped_lock lock(_access);
        // Callers share ownership of what they get, so it stays valid for them even if another
        // thread replaces the entry.
        return _shares[mesh] = std::make_shared<const std::vector<BoneShares>>(std::move(shares));
    }

    std::vector<Influences> Follow(const SourceItem& part, const Mesh& mesh) const {
        std::vector<Influences> all;
        // A hard part must not bend, so the middle of its extent decides for all its vertices. In
        // a limb with pushes, parts of the skeleton are treated vertex by vertex, too.
        if (part.IsOfSkeleton() && _pushes.empty())
            return {mesh.Vertices().size(), FollowJoints(part, mesh.Extent().Center(), true)};
        // One entry for each vertex, in the order of the mesh. A limb with pushes goes by these
        // alone, and its joints then have no say in the shares.
        for (const MeshVertex& vertex : mesh.Vertices())
            all.push_back(_pushes.empty() ? FollowJoints(part, vertex.position, false)
                                          : FollowPushes(part, vertex.position));
        return all;
    }

    // One pose for each bone, in the order of the bones. Moves of other limbs are passed over, and
    // if two moves name the same joint, the later one replaces the earlier.
    std::vector<Pose> PosesAt(const std::vector<MoveDescription>& moves, float time) const {
        std::vector<Pose> poses(_bones.size());
        for (const MoveDescription& move : moves) {
            if (move.limb != Name())
                continue;
            const float amount = At(move.to, time);
            for (const Joint& joint : _joints) {
                for (int step = 1; joint.description->name == move.name && step <= Steps; ++step) {
                    // Each step turns by its part of the whole: at 90 degrees the four bones turn
                    // by 22.5, 45, 67.5 and 90. They don't add up, since all of them hang on the
                    // same bone before the joint.
                    const float degrees = amount * float(step) / Steps;
                    // The glide is meant per degree. In a mirror a turn goes the other way around,
                    // hence the changed sign of the angle; the glide was already mirrored when the
                    // joint was added.
                    poses[joint.bones[std::size_t(step)]] = {
                        joint.glide * degrees,
                        glm::angleAxis(glm::radians(degrees) * (IsMirrored() ? -1.0f : 1.0f), joint.axis)};
                }
            }
            // All leaflets of one description share its name, so one move opens them together. The
            // scale goes from 1 to the described one: at half the amount, 1.2 counts as 1.1.
            for (const Push& push : _pushes) {
                if (push.description->name == move.name)
                    poses[push.bone] = {
                        push.shift * amount,
                        glm::angleAxis(glm::radians(push.description->turn * amount), Vector3(0, 1, 0)),
                        std::lerp(1.0f, push.description->scale, amount)};
            }
        }
        return poses;
    }

    // For each bone, the matrix that takes a point of the body from its rest to where the bone
    // carries it. Without any movement it changes nothing.
    std::vector<Matrix4> MatricesAt(const std::vector<MoveDescription>& moves, float time) const {
        const std::vector<Pose> poses = PosesAt(moves, time);
        std::vector<Matrix4> toBody{Matrix4(1)}, fromRest{Matrix4(1)};
        for (std::size_t i = 1; i < _bones.size(); ++i) {
            const Bone& bone = _bones[i];
            // Relative to the parent, as the parent's matrix already has its own place in it.
            const Vector3 place = bone.rest - _bones[bone.parent].rest + poses[i].shift;
            // Read from the right: scaled, turned about the bone's own place, and then moved along
            // with the parent.
            toBody.push_back(toBody[bone.parent] * glm::translate(Matrix4(1), place) *
                             glm::mat4_cast(poses[i].turn) * glm::scale(Matrix4(1), Vector3(poses[i].scale)));
            // First takes the bone's resting place to the origin, so that turn and scale work
            // around the bone and not around the origin of the body.
            fromRest.push_back(glm::translate(toBody.back(), -bone.rest));
        }
        return fromRest;
    }

private:
    struct Joint {
        const JointDescription* description;
        std::size_t before = 0; // the bone that it hangs on
        Vector3 middle{0}, axis{0}, glide{0};
        Vector3 tip{0}; // the middle of the first bone behind it
        // The first is the bone before the joint, which doesn't turn with it; the last has the
        // whole turn. So a share of the bend, times `Steps`, leads straight to the two bones
        // between which a place lies.
        std::array<std::size_t, Steps + 1> bones{};
        std::vector<Vector3> placesBefore, placesBehind;
    };
    struct Push {
        const PushDescription* description;
        std::size_t bone;
        // Together an ellipsoid, half an axis to each side, beyond which the push has no effect.
        Vector3 middle, reach;
        Vector3 shift;
        Vector3 leaflet{0}; // its middle, of one that parts from others
    };

    bool IsMirrored() const { return _description.side == "1"; }

    void Add(const JointDescription& description) {
        Joint joint{&description};
        const auto previous = std::ranges::find(_joints, description.after,
                                                [](const Joint& other) { return other.description->name; });
        // If no joint of that name has been added, it hangs on the limb itself.
        if (previous != _joints.end())
            joint.before = previous->bones.back();
        const std::vector<Vector3> head = _places.Of({description.head}),
                                   socket = _places.Of({description.socket});
        joint.placesBefore = _places.Of(description.before);
        joint.placesBehind = _places.Of(description.behind);
        // No bones are made then, and moves that name this joint have no effect. Joints that come
        // after it hang on the limb itself.
        if (head.empty() || socket.empty() || joint.placesBehind.empty())
            return; // this body can't move there
        // Axis and glide are described for one side; for the other, x is turned around.
        const Vector3 side(IsMirrored() ? -1 : 1, 1, 1);
        joint.axis = description.axis * side;
        joint.glide = description.glide * side;
        // Has to come before the axis may be replaced below, as the middle is found with the
        // described axis.
        joint.middle = MiddleOfHead(head, socket, joint.axis);
        if (description.towards.size() == 2) {
            const Vector3 end = MiddleOf(
                NearestTo(_places.Of({description.towards[0]}), _places.Of({description.towards[1]})));
            joint.axis = end - joint.middle;
        }
        // Both the turn in `PosesAt` and the distance along the axis in `ShareOf` need a length of
        // 1.
        joint.axis = glm::normalize(joint.axis);
        joint.tip = MiddleOf(_places.Of({description.behind.front()}));
        joint.bones[0] = joint.before;
        for (int step = 1; step <= Steps; ++step) {
            joint.bones[std::size_t(step)] = _bones.size();
            // All steps start from the same place and hang on the same bone. The last one has the
            // plain name, the others a number: "Knee1", "Knee2", "Knee3", "Knee".
            _bones.push_back(
                {description.name + (step == Steps ? "" : std::to_string(step)), joint.before, joint.middle});
        }
        _joints.push_back(std::move(joint));
    }

    void Add(const PushDescription& description) {
        const std::vector<Vector3> around = _places.Of({description.around});
        if (around.empty())
            return;
        const Box box = BoundsOf(around);
        // Middle and reach are given in shares of the box around those places, so they fit bodies
        // of any size. At 0.5 the middle is that of the box.
        const Vector3 middle = box.low + description.at * box.Size(), reach = description.reach * box.Size();
        // Leaflets get a reach that is equal in all directions, the largest of the three.
        if (description.opening > 0)
            return AddLeaflets(description, middle, Vector3(std::max({reach.x, reach.y, reach.z})));
        _pushes.push_back({&description, _bones.size(), middle, reach, description.shift});
        _bones.push_back({description.name, 0, middle});
    }

    void AddLeaflets(const PushDescription& description, const Vector3& middle, const Vector3& reach) {
        std::vector<PlaceList> pieces = _places.PiecesOf({description.around});
        // The widest piece is taken for the ring and gets no bone. If nothing else is left, no
        // push is added.
        if (!pieces.empty()) // the ring that holds the leaflets stays
            pieces.erase(std::ranges::max_element(pieces, {}, WidthOf));
        PlaceList leaflets;
        std::ranges::transform(pieces, std::back_inserter(leaflets), MiddleOf);
        for (const Vector3& leaflet : leaflets) {
            // Away from the common middle of all leaflets, by the described opening in whichever
            // direction that is.
            const Vector3 away = description.opening * glm::normalize(leaflet - MiddleOf(leaflets));
            const std::string name = description.name + std::to_string(_bones.size());
            // The leaflets have the same middle and reach and differ only in their shift;
            // `IsOtherLeaflet` decides which of them a place follows. The count of bones in the
            // name keeps them apart.
            _pushes.push_back({&description, _bones.size(), middle, reach, away, leaflet});
            _bones.push_back({name, 0, middle});
        }
    }

    /// Each leaflet goes its own way.
    bool IsOtherLeaflet(const Push& push, const Vector3& place) const {
        // True if another leaflet of the same description is nearer. At equal distance neither
        // gives way, and the place follows both.
        return push.description->opening > 0 && std::ranges::any_of(_pushes, [&](const Push& other) {
                   return other.description == push.description &&
                          glm::distance(other.leaflet, place) < glm::distance(push.leaflet, place);
               });
    }

    /// From 0 before the joint to 1 behind it.
    float ShareOf(const Joint& joint, const SourceItem& part, const Vector3& place) const {
        // The lists of parts come first, in this order, and only for parts in none of them does
        // the place decide alone.
        if (Content::Holds(joint.description->behind, part))
            return 1;
        if (Content::Holds(joint.description->before, part))
            return 0;
        if (Content::Holds(joint.description->twists, part)) {
            constexpr float Length = 0.1f;
            // Grows along the axis from the middle of the joint: 0.05 further on it is half, and
            // from 0.1 on the whole turn. Places on the other side of the middle don't twist.
            return Smooth(glm::dot(place - joint.middle, joint.axis) / Length);
        }
        if (joint.description->width > 0) {
            const Vector3 along = glm::normalize(joint.tip - joint.middle);
            // The bend is centred on the joint: half at its middle, nothing half a width before
            // it, everything half a width behind it.
            return Smooth(glm::dot(place - joint.middle, along) / joint.description->width + 0.5f);
        }
        const float before = SquaredDistance(place, joint.placesBefore);
        const float behind = SquaredDistance(place, joint.placesBehind);
        constexpr float Rest = 0.1f; // so near to one of them that the other one doesn't count
        // With squared distances, a place 1 cm from the near side and 3 cm from the far side has 1
        // / (1 + 9) = 0.1, which counts as none. So three times nearer to one side means following
        // that side alone. The small number avoids dividing by 0 where both distances are 0.
        return Smooth((before / std::max(before + behind, 1e-9f) - Rest) / (1 - 2 * Rest));
    }

    // Goes from the limb outwards, joint by joint, until one is only partly passed or none
    // follows. The shares that it returns add up to 1.
    Influences FollowJoints(const SourceItem& part, const Vector3& place, bool isRigid) const {
        std::size_t bone = 0;
        while (true) {
            const Joint* next = nullptr;
            float nearest = 0;
            for (const Joint& joint : _joints) {
                if (joint.before != bone)
                    continue;
                // The line runs through the tip and as far again beyond it. Where several joints
                // hang on one bone, the one with the nearest line is followed.
                const float away = DistanceToLine(place, joint.middle, 2.0f * joint.tip - joint.middle);
                if (!next || away < nearest) {
                    next = &joint;
                    nearest = away;
                }
            }
            const float share = next ? ShareOf(*next, part, place) * Steps : 0;
            // A share of 0.6 is 2.4 steps: a rigid part takes step 2 as a whole, a soft one lies
            // between steps 2 and 3.
            const auto step = std::size_t(isRigid ? std::round(share) : std::floor(share));
            // Wholly behind this joint, so the joints that hang on its last bone are next. This
            // ends because their bones have higher indices.
            if (next && step == Steps) {
                bone = next->bones.back();
                continue;
            }
            if (!next || (step == 0 && (isRigid || share == 0)))
                return {{bone, 1.0f}};
            if (isRigid)
                return {{next->bones[step], 1.0f}};
            // Stretches in a straight line between the two ends of the bend instead of following
            // it step by step: 0.6 gives 0.4 before and 0.6 behind.
            if (Content::Holds(next->description->stretches, part))
                return {{next->bones.front(), 1 - share / Steps}, {next->bones.back(), share / Steps}};
            // At 2.4 steps, step 2 has 0.6 and step 3 has 0.4. `step` is below `Steps` here, so
            // the next bone exists.
            const float further = share - float(step);
            return {{next->bones[step], 1 - further}, {next->bones[step + 1], further}};
        }
    }

    Influences FollowPushes(const SourceItem& part, const Vector3& place) const {
        Influences influences;
        float sum = 0;
        for (const Push& push : _pushes) {
            // A push without listed ids moves every part that lies within its reach.
            if (!push.description->moves.ids.empty() && !push.description->moves.Holds(part))
                continue;
            if (IsOtherLeaflet(push, place))
                continue;
            // Whole up to a third of the reach, half at two thirds, and nothing from the reach on.
            const float share = Smooth(1.5f * (1 - glm::length((place - push.middle) / push.reach)));
            if (share > 0)
                influences.push_back({push.bone, share});
            sum += share;
        }
        // Where pushes overlap, they are scaled down to 1 together: 0.8 and 0.6 become about 0.57
        // and 0.43. A smaller sum stays as it is, and the limb at rest gets what is missing, so
        // 0.3 alone leaves it 0.7.
        for (auto& [bone, share] : influences)
            share /= std::max(sum, 1.0f);
        if (sum < 1)
            influences.push_back({0, 1 - sum});
        return influences;
    }

    const LimbDescription& _description;
    Places _places;
    std::vector<Bone> _bones;
    std::vector<Joint> _joints;
    std::vector<Push> _pushes;
    mutable std::mutex _access;
    mutable std::map<MeshRef, std::shared_ptr<const std::vector<BoneShares>>> _shares;
};

BodyRig::BodyRig(const std::vector<LimbDescription>& limbs, const BodySource& source,
                 const BodyShapes& shapes) {
    for (const LimbDescription& limb : limbs) {
        _limbs.push_back(std::make_unique<Limb>(limb, source, shapes));
        // `ToBytes` stores the index of a bone as a byte, and a larger one would be cut off there
        // without notice.
        Require(_limbs.back()->Bones().size() <= 250, "A limb's bones can be counted in a byte");
    }
}

// Stands here because a limb can be destroyed only where its class is known in full.
BodyRig::~BodyRig() = default;

// The first limb that holds the part has it, so the order of the descriptions matters if several
// do. Null if none does.
const BodyRig::Limb* BodyRig::LimbOf(const SourceItem& part) const {
    const auto found = std::ranges::find_if(_limbs, [&](const auto& limb) { return limb->Holds(part); });
    return found == _limbs.end() ? nullptr : found->get();
}

bool BodyRig::IsMovedBy(const SourceItem& part, const std::vector<MoveDescription>& moves) const {
    const Limb* limb = LimbOf(part);
    return limb && std::ranges::any_of(moves, [&](const auto& move) { return move.limb == limb->Name(); });
}

std::string BodyRig::Template() const {
    std::string document = "<Object name=\"ActionRig\">\n";
    for (const auto& limb : _limbs) {
        const std::vector<Bone>& bones = limb->Bones();
        const auto write = [&](auto&& self, std::size_t index) -> void {
            // Positions are relative to the parent, because the objects are nested in the same way
            // as the bones.
            const Vector3 place =
                index == 0 ? Vector3(0) : bones[index].rest - bones[bones[index].parent].rest;
            document += "<Object name=\"" + bones[index].name + "\" position=\"" + std::to_string(place.x) +
                        ' ' + std::to_string(place.y) + ' ' + std::to_string(place.z) + "\">";
            if (index == 0)
                document += "<MovementPlayer/>";
            // Starts at 1, as the limb names itself as its parent and would be written into itself
            // without end.
            for (std::size_t i = 1; i < bones.size(); ++i) {
                if (bones[i].parent == index)
                    self(self, i);
            }
            document += "</Object>\n";
        };
        write(write, 0);
    }
    return document + "</Object>\n";
}

namespace {

/// Where a joint bends a soft part, light comes to what lies hidden in it at rest.
std::vector<MeshVertex> LitInside(std::vector<MeshVertex> vertices) {
    constexpr std::uint8_t Least = 128;
    for (MeshVertex& vertex : vertices)
        vertex.occlusion = std::max(vertex.occlusion, Least);
    return vertices;
}

/// Those of a limb that a part needs, in the order in which its skin counts them.
std::vector<std::size_t> UsedBones(const std::vector<Influences>& vertices) {
    // The limb itself is always among them, even if no vertex follows it. They have to be sorted,
    // as `WithSkin` searches them by halving.
    std::vector<std::size_t> used{0};
    for (const Influences& influences : vertices) {
        for (const auto& [bone, share] : influences)
            used.push_back(bone);
    }
    std::ranges::sort(used);
    used.erase(std::ranges::unique(used).begin(), used.end());
    return used;
}

} // namespace

// The part must belong to a limb, as `LimbOf` isn't checked here. Mesh and bones go together: the
// skin counts the bones in the order of `Skinned::bones`.
BodyRig::Skinned BodyRig::WithSkin(const SourceItem& part, const Mesh& mesh) const {
    const Limb& limb = *LimbOf(part);
    const std::vector<Influences> vertices = limb.Follow(part, mesh);
    const std::vector<std::size_t> used = UsedBones(vertices);
    Skinned skinned;
    MeshSkin skin;
    for (const std::size_t bone : used) {
        skin.rests.push_back(limb.Bones()[bone].rest);
        skinned.bones.push_back(limb.Name() + PathOf(limb.Bones(), bone));
    }
    for (Influences influences : vertices) {
        // From an index in the limb to one in the skin: with bones 0, 2 and 5 in use, 5 becomes 2.
        for (auto& [bone, share] : influences)
            bone = std::size_t(std::ranges::lower_bound(used, bone) - used.begin());
        skin.vertices.push_back(ToBytes(std::move(influences)));
    }
    // More than one bone for a vertex means that the part bends there. Rigid parts and limbs with
    // pushes alone keep their shading.
    const bool isBent = limb.HasJoints() && std::ranges::any_of(vertices, [](const Influences& influences) {
                            return influences.size() > 1;
                        });
    skinned.mesh = std::make_shared<const Mesh>(isBent ? LitInside(mesh.Vertices()) : mesh.Vertices(),
                                                mesh.Levels(), std::move(skin));
    return skinned;
}

// Samples the moves of the limb called `name` and keeps only tracks in which something happens. If
// there is no such limb, the movement has its length but no tracks.
Movement BodyRig::Move(const std::string& name, const std::vector<MoveDescription>& moves,
                       float seconds) const {
    Movement movement{seconds, {}};
    const auto limb = std::ranges::find(_limbs, name, [](const auto& one) { return one->Name(); });
    if (limb == _limbs.end())
        return movement;
    std::vector<MovementTrack> tracks((*limb)->Bones().size());
    std::vector<Pose> moved(tracks.size());
    for (int moment = 0; moment <= Moments; ++moment) {
        const std::vector<Pose> poses = (*limb)->PosesAt(moves, float(moment) / Moments);
        for (std::size_t i = 0; i < tracks.size(); ++i) {
            const auto& [shift, turn, scale] = poses[i];
            tracks[i].positions.insert(tracks[i].positions.end(), {shift.x, shift.y, shift.z});
            tracks[i].rotations.insert(tracks[i].rotations.end(), {turn.x, turn.y, turn.z, turn.w});
            tracks[i].scales.insert(tracks[i].scales.end(), {scale, scale, scale});
            // Sums up how far each bone ever leaves its rest. Absolute values keep movements to
            // and fro from cancelling out.
            moved[i].shift += glm::abs(shift);
            // The w of a quaternion is the cosine of half the angle, so the smallest one stands
            // for the largest turn. Its sign doesn't matter, as both signs mean the same turn.
            moved[i].turn.w = std::min(moved[i].turn.w, std::abs(turn.w));
            moved[i].scale += std::abs(scale - 1);
        }
    }
    for (std::size_t i = 1; i < tracks.size(); ++i) {
        if (moved[i].shift == Vector3(0))
            tracks[i].positions.clear();
        // Drops turns that stay below about 0.16 degrees.
        if (moved[i].turn.w > 0.999999f)
            tracks[i].rotations.clear();
        // The sum began at 1, the default of `Pose`, so 1 means that the scale never changed.
        if (moved[i].scale == 1)
            tracks[i].scales.clear();
        if (tracks[i].positions.empty() && tracks[i].rotations.empty() && tracks[i].scales.empty())
            continue;
        // Without the slash in front, as `Template` puts the player on the limb's own object and
        // the path starts from there.
        tracks[i].path = PathOf((*limb)->Bones(), i).substr(1);
        movement.tracks.push_back(std::move(tracks[i]));
    }
    return movement;
}

// What a skin does when played, worked out here for one moment, with a new mesh as the result; the
// given one stays. The part must belong to a limb. The shares are kept for the mesh, so further
// moments of it cost less.
MeshRef BodyRig::Posed(const SourceItem& part, const MeshRef& mesh, const std::vector<MoveDescription>& moves,
                       float time) const {
    const Limb& limb = *LimbOf(part);
    const std::vector<Matrix4> bones = limb.MatricesAt(moves, time);
    const auto shares = limb.SharesOf(part, mesh);
    std::vector<MeshVertex> vertices = mesh->Vertices();
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        // Starts at zero, as the shares of the four bones add up to 255 and so make one whole
        // matrix. Unused places have to have a share of 0.
        Matrix4 move(0);
        for (std::size_t influence = 0; influence < 4; ++influence)
            move += bones[(*shares)[i].bones[influence]] * (float((*shares)[i].shares[influence]) / 255);
        vertices[i].position = Vector3(move * Vector4(vertices[i].position, 1));
        // Only turn and scale apply to a direction, hence the matrix without its shift.
        vertices[i].SetNormal(glm::mat3(move) * vertices[i].Normal());
    }
    // Vertices keep their number and order, so the levels still fit.
    return std::make_shared<const Mesh>(std::move(vertices), mesh->Levels());
}

} // namespace Content
