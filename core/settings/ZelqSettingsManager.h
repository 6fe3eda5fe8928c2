#pragma once

#include "core/scheduling/IFeature.h"
#include "core/settings/PlayerControllerSettings.h"

namespace Brantor::Zelq::Settings {

/// Loads the settings that all player controllers read when they start.
class ZelqSettingsManager : public Engine::Tracked, public Scheduling::Coroutines::IFeature {
public:
    static Engine::Handle<ZelqSettingsManager> s_Instance();
    /// The built-in ones until they are loaded.
    static const PlayerControllerSettings& s_PlayerControllerSettings() { return s_Instance()->_settings; }

    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {}) override;
    /// Refused: they hold for the whole run.
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

private:
    PlayerControllerSettings _settings;
};

} // namespace Brantor::Zelq::Settings
