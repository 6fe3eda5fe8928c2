#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Handle.h"

#include <string>

/// Opens scenes, where a mouse is used with the tools that were open then, also those of others, by the codes
/// that the tool "Share" takes. Browsers do so too, though they have no window for scenes.
class SceneOpener : public Engine::Tracked, public Brantor::Manager {
public:
    /// One that is stored here.
    static void Open(const std::string& sceneName);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void Import(const std::string& code);
};
