/*
 * Keeps the tree of objects and works out where each one stands. Local values are what is stored;
 * the world matrix is a cache, filled on demand from the parent's and marked stale from a changed
 * object downwards. News for whoever shows the objects travels the other way, up through the
 * parents. Objects without a parent stand in the scene's list of roots, so each change of place
 * edits either that list or a parent's children.
 */
#include "engine/Transform.h"

#include "engine/Scene.h"
#include "engine/Text.h"

#include <algorithm>

namespace Engine {

namespace {

/// How much larger things are in its space, along each axis. None: the world's own.
Vector3 ScaleIn(const Transform* space) {
    if (!space)
        return Vector3(1);
    // The matrix's columns are the space's axes in the world, and their lengths are the scale.
    // Lengths lose the sign, which SetParent puts back.
    const Matrix4& world = space->WorldMatrix();
    return {glm::length(Vector3(world[0])), glm::length(Vector3(world[1])), glm::length(Vector3(world[2]))};
}

} // namespace

const Vector3& Transform::LocalPosition() const {
    // A derived class may compute the position from something else, so the stored one can lag
    // until this call.
    DerivePosition();
    return _position;
}

void Transform::SetLocalPosition(const Vector3& position) {
    // Counted before the comparison, so that setting the same value is noticed although nothing is
    // marked as changed.
    ++_timesSet.position;
    if (position == _position)
        return;
    _position = position;
    MarkChanged();
}

void Transform::SetLocalRotation(const Quaternion& rotation) {
    ++_timesSet.rotation;
    if (rotation == _rotation)
        return;
    _rotation = rotation;
    MarkChanged();
}

void Transform::SetLocalScale(const Vector3& scale) {
    ++_timesSet.scale;
    if (scale == _scale)
        return;
    _scale = scale;
    MarkChanged();
}

// Multiplied up to the root at each call, not cached; scales are left out.
Quaternion Transform::Rotation() const { return _parent ? _parent->Rotation() * _rotation : _rotation; }

void Transform::SetPosition(const Vector3& position) {
    SetLocalPosition(_parent ? _parent->PointToLocal(position) : position);
}

void Transform::SetRotation(const Quaternion& rotation) {
    // Solves world = parent * local for the local rotation.
    SetLocalRotation(_parent ? glm::inverse(_parent->Rotation()) * rotation : rotation);
}

Matrix4 Transform::LocalMatrix() const {
    // Scales first, then rotates, then moves: with scale 2 and position (5, 0, 0), the point (1,
    // 0, 0) lands at (7, 0, 0).
    Matrix4 local = glm::mat4_cast(_rotation);
    local[0] *= _scale.x;
    local[1] *= _scale.y;
    local[2] *= _scale.z;
    local[3] = Vector4(LocalPosition(), 1);
    return local;
}

const Matrix4& Transform::WorldMatrix() const {
    // The parent brings itself up to date first, so nothing current ever stands below something
    // stale. MarkChanged relies on that.
    if (_changed) {
        _world = _parent ? _parent->WorldMatrix() * LocalMatrix() : LocalMatrix();
        _changed = false;
    }
    return _world;
}

Vector3 Transform::PointToLocal(const Vector3& point) const {
    const Matrix4& world = WorldMatrix();
    if (glm::determinant(world) == 0) // scaled away: all of its space lies in one place
        return Vector3(0);
    return Vector3(glm::inverse(world) * Vector4(point, 1));
}

void Transform::SetParent(Transform* parent, KeepPlace keep) {
    Require(IsAlive(), "What has been destroyed stays where it was");
    Require(!parent || (parent->IsAlive() && !parent->IsWithin(*this)),
            "A parent exists and isn't below its child");
    if (parent == _parent)
        return;
    // Measured before Detach, while the old parents still count. The local scale's sign is added
    // because lengths have none.
    const Vector3 position = Position();
    const Quaternion rotation = Rotation();
    const Vector3 scale = ScaleIn(this) * glm::sign(_scale);
    Detach();
    Engine::Scene& scene = Scene();
    _parent = parent;
    (parent ? parent->_children : scene._roots).push_back(this);
    if (parent)
        parent->Announce(News::Size);
    MarkChanged();
    if (keep == KeepPlace::World) {
        SetPosition(position);
        SetRotation(rotation);
        const Vector3 above = ScaleIn(parent);
        // A world scale of 4 under a parent scaled by 2 becomes 2. Along an axis where the
        // parent's scale is 0 the division means nothing, and the local value stays.
        SetLocalScale(glm::mix(scale / above, _scale, glm::equal(above, Vector3(0))));
    }
    scene.RefreshActive(Object());
}

// True for the object itself as well, which also keeps SetParent from making it its own parent.
bool Transform::IsWithin(const Transform& other) const {
    for (const Transform* at = this; at; at = at->_parent) {
        if (at == &other)
            return true;
    }
    return false;
}

bool Transform::IsBefore(const Transform& other) const {
    const auto wayTo = [](const Transform* at) {
        std::vector<const Transform*> way;
        for (; at; at = at->_parent)
            way.push_back(at);
        std::ranges::reverse(way);
        return way;
    };
    // Both ways run from the root, and the first difference decides: for A/C and B/D these are A
    // and B, compared as siblings. An object isn't before itself.
    const auto way = wayTo(this), otherWay = wayTo(&other);
    const auto [fork, otherFork] = std::ranges::mismatch(way, otherWay);
    if (fork == way.end() || otherFork == otherWay.end())
        return otherFork != otherWay.end(); // that one is in this one
    return (*fork)->SiblingIndex() < (*otherFork)->SiblingIndex();
}

int Transform::SiblingIndex() const {
    const auto& siblings = _parent ? _parent->_children : Scene()._roots;
    return int(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void Transform::SetSiblingIndex(int index) {
    Require(IsAlive(), "What has been destroyed has no siblings");
    auto& siblings = _parent ? _parent->_children : Scene()._roots;
    siblings.erase(std::find(siblings.begin(), siblings.end(), this));
    // The index counts without the object itself: moving a to 1 in a, b, c gives b, a, c.
    siblings.insert(siblings.begin() + std::clamp(index, 0, int(siblings.size())), this);
    if (_parent)
        _parent->Announce(News::Size);
    MarkChanged();
}

Handle<Transform> Transform::Find(std::string_view path) const {
    const auto [first, rest] = SplitOnce(path, '/');
    for (Transform* child : _children) {
        if (child->Object().Name() != first)
            continue;
        if (rest.empty())
            return child;
        // A child of the right name without the rest of the path doesn't end the search; a later
        // sibling of the same name may have it.
        if (const Handle<Transform> found = child->Find(rest))
            return found;
    }
    return nullptr;
}

void Transform::Announce(News news) {
    const auto all = std::uint8_t(std::uint8_t(News::Look) | std::uint8_t(news));
    // Stops where all this news is already known. An object that knows only of a new look is still
    // told of a new size, and so are those above it.
    for (Transform* at = this; at && (at->_news & all) != all; at = at->_parent) {
        at->_news |= all;
        if (!at->Object().IsSwitchedOn())
            return; // it is news in itself when that changes
    }
}

void Transform::MarkChanged() {
    Scene().MarkVisibleChange();
    if (_parent)
        _parent->Announce(News::Look);
    // A lambda can't name itself, so it gets itself as an argument to descend.
    const auto mark = [](const auto& self, const Transform& at) -> void {
        if (at._changed)
            return; // so is everything below it
        at._changed = true;
        for (const Transform* child : at._children)
            self(self, *child);
    };
    mark(mark, *this);
}

void Transform::Detach() {
    auto& siblings = _parent ? _parent->_children : Scene()._roots;
    std::erase(siblings, this);
    // The old parent must hear of it before the pointer is cleared. Afterwards the object stands
    // in no list until the caller puts it into one.
    if (_parent)
        _parent->Announce(News::Size);
    _parent = nullptr;
}

} // namespace Engine
