#pragma once

#include "engine/Math.h"
#include "engine/Transform.h"
#include "engine/drawing/Camera.h"

#include <algorithm>
#include <cmath>

/// The frame of regions, in halves of the picture's height: what every screen shows between its windows.
constexpr Engine::Vector2 BetweenWindows{0.56f, 1};

/// Looks as the camera does, from another place.
class Eye {
public:
    Eye(const Engine::Camera& camera, const Engine::Vector3& place)
        : _place(place), _turn(camera.Transform().Rotation()),
          _slope(std::tan(glm::radians(camera.FieldOfView()) / 2)) {}

    /// In the picture, in halves of its height, and how far away.
    Engine::Vector3 See(const Engine::Vector3& point) const {
        constexpr float Nearest = 0.01f;
        const Engine::Vector3 way = glm::conjugate(_turn) * (point - _place);
        const float distance = std::max(way.z, Nearest);
        return {Engine::Vector2(way) / (_slope * distance), distance};
    }
    /// Of a picture's half.
    float WidthAt(float distance) const { return _slope * distance; }
    Engine::Vector3 PlaceOf(const Engine::Vector3& seen) const {
        return _place + _turn * Engine::Vector3(Engine::Vector2(seen) * _slope * seen.z, seen.z);
    }

private:
    Engine::Vector3 _place;
    Engine::Quaternion _turn;
    float _slope;
};
