#pragma once

#include "authoring/body/RegionalViews.h"

#include <vector>

namespace Content {

using PlaceList = std::vector<Engine::Vector3>;

/// Vertices of a body's parts on one side and in its middle.
class Places {
public:
    Places(const BodySource& source, const BodyShapes& shapes, std::string side)
        : _source(source), _shapes(shapes), _side(std::move(side)) {}

    /// Not more than tell the shape.
    PlaceList Of(const std::vector<PartChoice>& choices) const;
    /// The larger pieces that don't hang together.
    std::vector<PlaceList> PiecesOf(const std::vector<PartChoice>& choices) const;

private:
    std::vector<Engine::MeshRef> MeshesOf(const std::vector<PartChoice>& choices) const;

    const BodySource& _source;
    const BodyShapes& _shapes;
    std::string _side;
};

Engine::Box BoundsOf(const PlaceList& places);
Engine::Vector3 MiddleOf(const PlaceList& places);
/// Those that lie nearest to the others.
PlaceList NearestTo(const PlaceList& places, const PlaceList& others);
float SquaredDistance(const Engine::Vector3& place, const PlaceList& others);
float DistanceToLine(const Engine::Vector3& place, const Engine::Vector3& from, const Engine::Vector3& to);

/// The middle of the round end that turns in a socket, around an axis.
Engine::Vector3 MiddleOfHead(const PlaceList& bone, const PlaceList& socket, const Engine::Vector3& axis);

} // namespace Content
