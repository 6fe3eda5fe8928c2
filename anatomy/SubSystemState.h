#pragma once

#include "engine/Event.h"
#include "engine/SceneObject.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// A region of a body system, with its holder in the scene.
class SubSystemState : public Engine::Tracked {
public:
    SubSystemState(std::string id, Engine::SceneObject& holder) : _Id(std::move(id)), _Object(holder) {}

    std::string _Id;
    std::vector<std::string> _PartIds; // spawned ones, in the order in which they came
    Engine::Handle<Engine::SceneObject> _Object;

    void AddPart(const std::string& partId) { _PartIds.push_back(partId); }
    void RemovePart(const std::string& partId, const Engine::Action<>& onAllPartsRemoved = {});
    void SetSubSystemActive(bool state);
};

} // namespace Brantor::Anatomy
