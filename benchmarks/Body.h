#pragma once

#include "engine/Handle.h"

#include <string>
#include <vector>

namespace Engine {
class MeshRenderer;
class Scene;
} // namespace Engine

struct BodyPart {
    std::string id, system; // "N01710190", "S01"
    Engine::Handle<Engine::MeshRenderer> renderer;
};

/// A male body to measure with: the one that lies in `../shared/body` or else the sample. Its middle stands
/// at the origin.
std::vector<BodyPart> AddBody(Engine::Scene& scene);
