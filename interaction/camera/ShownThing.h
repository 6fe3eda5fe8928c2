#pragma once

#include "engine/Box.h"
#include "engine/Record.h"
#include "engine/Transform.h"
#include "engine/drawing/Camera.h"
#include "multiuser/wire/WireForm.h"
#include "ui/windows/Subject.h"

#include <optional>
#include <vector>

namespace Brantor::Anatomy {

/// Around parts, as they stand now in the world. Of one that its view cuts, around the piece that is seen.
class Outlines {
public:
    /// Of the body, without glass.
    static Outlines OfSolidParts();
    /// Of those that are there, in their places.
    static Outlines Of(const std::vector<std::string>& ids);
    /// With its subparts, which are drawn by themselves.
    void Add(const Engine::SceneObject& part);
    /// Points of each part, by which one knows how far it reaches.
    const std::vector<std::vector<Engine::Vector3>>& Points() const { return _points; }
    /// The space that they take up in the world.
    const Engine::Box& Bounds() const { return _bounds; }
    float Height() const;
    /// From there the camera sees them whole and large.
    Engine::Vector3 PlaceBefore(const Engine::Camera& camera) const;
    /// And from there they fill the picture.
    Engine::Vector3 PlaceToFill(const Engine::Camera& camera) const;
    /// As the camera sees them now, whatever lies over its picture: as `Subject` counts.
    std::optional<Engine::Rect> AreaFor(const Engine::Camera& camera) const;

private:
    std::vector<std::vector<Engine::Vector3>> _points;
    Engine::Box _bounds;
};

/// What a view is about, as a region, an action, or what is isolated: where it lies in the model, and how it
/// came before the camera.
struct ShownThing {
    // In the model's space.
    Engine::Vector3 middle{0}, halfSize{0};
    Engine::Box Bounds() const { return {middle - halfSize, middle + halfSize}; }
    // In the world.
    Engine::Vector3 place{0}; // of its middle
    Engine::Vector3 camera{0};
    /// How far it goes to both sides of its middle, and up and down, in the picture: as `Subject` counts.
    Engine::Vector2 reach{0};
    float scale = 1; // of the model, which a headset enlarges
    RECORD(ShownThing, middle, halfSize, place, camera, reach, scale)
    WIRE_FORM(237, 0)
    friend bool operator==(const ShownThing&, const ShownThing&) = default;
    /// What comes from elsewhere may hold anything.
    bool IsSound() const;

    /// How much of the parts a view is about: all of them, or what its picture shows between the windows at
    /// both sides, as in a region, whose bones go on beyond.
    enum class Extent { Whole, BetweenWindows };
    /// Seen from there. Nothing for nothing.
    static std::optional<ShownThing> Of(const Outlines& parts, Extent extent, const Engine::Transform& model,
                                        const Engine::Camera& camera, const Engine::Vector3& eye);

    /// With what has come beside it, from before both. Nothing where that is so far away that both would be
    /// seen too small, and further than what has come would be seen from alone.
    std::optional<ShownThing> With(const Outlines& parts, const Engine::Transform& model,
                                   const Engine::Camera& camera) const;
    /// The model is turned like this, and then perhaps by hand around its own axis. A region keeps to its
    /// frame.
    void Turn(const Engine::Quaternion& turned, const Engine::Camera& camera);
    /// How the camera goes so far along its axis from `eye` while its middle, or what the user has moved
    /// there, keeps its place in the picture. Below 0 it comes nearer. Further away than it came, it leads
    /// to the place before the `whole`, if there is more around the thing, and from there back again.
    Engine::Vector3 WayBack(const Engine::Vector3& eye, float way,
                            const std::optional<Engine::Vector3>& whole) const;
    /// In the picture, as it came before the camera.
    Engine::Rect Area(const Engine::Camera& camera) const;
    /// Of all these parts beside it. Nothing where they run on beyond the picture of most screens.
    std::optional<Engine::Rect> AreaAround(const Outlines& parts, const Engine::Transform& model,
                                           const Engine::Camera& camera) const;
    /// The same while the body's parts stand apart and the camera's picture is so much wider: what was seen
    /// of each of them has gone with it.
    Engine::Rect AreaApart(const Engine::Transform& model, const Engine::Camera& camera) const;
    /// Since then, by whatever has moved the model or the camera.
    Subject::Move MovedWith(const Engine::Transform& model, const Engine::Camera& camera) const;

private:
    /// Across and along the view.
    Engine::Vector3 HalfSizeWhen(const Engine::Quaternion& turned, const Engine::Camera& camera) const;
    Engine::Vector2 ReachWhen(const Engine::Quaternion& turned, const Engine::Camera& camera) const;
};

} // namespace Brantor::Anatomy
