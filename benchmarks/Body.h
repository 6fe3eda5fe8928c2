#pragma once

#include "engine/Handle.h"

#include <filesystem>
#include <map>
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

/// Content with the body that lies in `../shared/body`, or else with the sample.
std::filesystem::path ContentWithBody();
bool IsRealBodyHere();

/// What lies in a folder with content, by address.
class ContentFiles {
public:
    explicit ContentFiles(std::filesystem::path folder);
    std::string Read(const std::string& address) const;

private:
    std::filesystem::path _folder;
    std::map<std::string, std::string> _hashes;
};

/// A male one of that content. Its middle stands at the origin.
std::vector<BodyPart> AddBody(Engine::Scene& scene);
