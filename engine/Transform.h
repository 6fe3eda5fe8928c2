#pragma once

#include "engine/Component.h"
#include "engine/Math.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace Engine {

enum class KeepPlace { Local, World };

/// What is new about an object for the canvas that shows it.
enum class News : std::uint8_t { Look = 1, Size = 2 };

/// How often somebody has set each of these, also to what it was. Whoever changes one step by step sees by it
/// that somebody else has taken over.
struct TimesSet {
    std::uint16_t position = 0, rotation = 0, scale = 0;
};

/// Where an object stands, and its place in the tree. Every object has exactly one.
class Transform : public Component {
public:
    const Vector3& LocalPosition() const;
    const Quaternion& LocalRotation() const { return _rotation; }
    const Vector3& LocalScale() const { return _scale; }
    Vector3 LocalEuler() const { return ToEuler(_rotation); }
    virtual void SetLocalPosition(const Vector3& position);
    void SetLocalRotation(const Quaternion& rotation);
    void SetLocalScale(const Vector3& scale);
    void SetLocalEuler(const Vector3& degrees) { SetLocalRotation(FromEuler(degrees)); }
    /// The positions of rectangles don't count.
    const Engine::TimesSet& TimesSet() const { return _timesSet; }

    Vector3 Position() const { return Vector3(WorldMatrix()[3]); }
    Quaternion Rotation() const;
    void SetPosition(const Vector3& position);
    void SetRotation(const Quaternion& rotation);

    /// From this object's space into its parent's.
    Matrix4 LocalMatrix() const;
    /// From this object's space into the world's. Kept until something above it moves.
    const Matrix4& WorldMatrix() const;
    Vector3 PointToWorld(const Vector3& point) const { return Vector3(WorldMatrix() * Vector4(point, 1)); }
    Vector3 PointToLocal(const Vector3& point) const;

    /// An AnchoredRect; casts would be slow here.
    bool IsRect() const { return _isRect; }

    Transform* Parent() const { return _parent; }
    /// Null puts it at the scene's root. `KeepPlace::Local` keeps the local values and moves it in the world.
    void SetParent(Transform* parent, KeepPlace keep = KeepPlace::Local);
    const std::vector<Transform*>& Children() const { return _children; }
    /// The other one itself, or below it.
    bool IsWithin(const Transform& other) const;
    /// In the scene, where an object comes before what is in it.
    bool IsBefore(const Transform& other) const;
    int SiblingIndex() const;
    /// Clamped to the places there are.
    void SetSiblingIndex(int index);
    /// A name or a path of names ("Body/Title"); inactive ones too.
    Handle<Transform> Find(std::string_view path) const;

    /// Lets everything above know, up to what is switched off. Another size means another look too.
    void Announce(News news);
    /// About this object or something below it.
    bool Has(News news) const { return (_news & std::uint8_t(news)) != 0; }
    void Forget(News news) { _news &= std::uint8_t(~std::uint8_t(news)); }

protected:
    /// Everything that follows from this transform is computed again when it is next asked for.
    void MarkChanged();
    /// Brings `_position` up to date where it follows from something else.
    virtual void DerivePosition() const {}

    mutable Vector3 _position{0};
    bool _isRect = false;

private:
    friend class Scene;
    friend class SceneObject;

    void Detach();

    Quaternion _rotation{1, 0, 0, 0};
    Vector3 _scale{1};
    Transform* _parent = nullptr;
    std::vector<Transform*> _children;
    mutable Matrix4 _world{1};
    mutable bool _changed = true;
    std::uint8_t _news = std::uint8_t(News::Look) | std::uint8_t(News::Size);
    Engine::TimesSet _timesSet;
};

} // namespace Engine
