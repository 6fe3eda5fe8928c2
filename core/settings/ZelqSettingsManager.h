#pragma once

#include "core/scheduling/Manager.h"
#include "core/settings/PlayerControllerSettings.h"

namespace Brantor::Zelq::Settings {

/// Loads the settings that all player controllers read when they start.
class ZelqSettingsManager : public Engine::Tracked, public Manager {
public:
    static Engine::Handle<ZelqSettingsManager> s_Instance();
    /// The built-in ones until they are loaded.
    static const PlayerControllerSettings& s_PlayerControllerSettings() { return s_Instance()->_settings; }

private:
    Engine::Routine Begin() override;

    PlayerControllerSettings _settings;
};

} // namespace Brantor::Zelq::Settings
