#pragma once

#include "engine/Routine.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Model.h"
#include "engine/files/AssetLoad.h"

#include <map>
#include <memory>
#include <string>

/// The models in memory, with the surfaces that they share. They stay until they are released, so what is
/// switched on a second time is there at once.
class LoadedModels : public Engine::Tracked {
public:
    static Engine::Handle<LoadedModels> Instance();

    Engine::AssetLoad Load(const std::string& address);
    /// Those of the model that aren't there yet.
    Engine::Routine LoadSurfaces(Engine::ModelRef model);
    bool HasSurfaces(const Engine::Model& model) const;
    /// Once its surfaces are there.
    Engine::SceneObject& Instantiate(const Engine::Model& model) const;
    /// Objects that were made keep what they show.
    void Release();

private:
    std::map<std::string, Engine::AssetLoad> _models;                         // by address
    std::map<std::string, std::shared_ptr<const Engine::Material>> _surfaces; // by name
};
