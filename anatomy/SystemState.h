#pragma once

#include "engine/Event.h"
#include "engine/SceneObject.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// A body system, with its holder in the scene.
class SystemState : public Engine::Tracked {
public:
    SystemState(std::string id, Engine::SceneObject& holder) : _Object(holder), _id(std::move(id)) {}

    std::vector<std::string> _PartIds;      // spawned ones, in the order in which they came
    std::vector<std::string> _SubSystemIds; // those that have spawned parts
    Engine::Handle<Engine::SceneObject> _Object;

    const std::string& _Id() const { return _id; }

    void AddPart(const std::string& partId) { _PartIds.push_back(partId); }
    /// Unless it is listed.
    void AddSubSystem(const std::string& id);
    void RemovePart(const std::string& partId, const Engine::Action<>& onAllPartsRemoved = {});
    void RemoveSubSystem(const std::string& id);

private:
    std::string _id;
};

} // namespace Brantor::Anatomy
