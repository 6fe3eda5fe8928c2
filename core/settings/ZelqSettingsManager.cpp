/*
 * Replaces the built-in player settings with those read from an asset when the manager starts.
 */
#include "core/settings/ZelqSettingsManager.h"

#include "engine/Runtime.h"
#include "engine/files/Assets.h"

namespace Brantor::Zelq::Settings {

using namespace Engine;

Handle<ZelqSettingsManager> ZelqSettingsManager::s_Instance() {
    return Runtime::Current().Single<ZelqSettingsManager>();
}

Routine ZelqSettingsManager::Begin() {
    const auto settings =
        Runtime::Current().Assets().Read<PlayerControllerSettings>("data/PlayerSettings.xml");
    // Assigned in place, so references handed out earlier show the new values. After a failure the
    // built-in ones stay.
    if (settings)
        _settings = *settings;
    else
        Log::Error(settings.Why());
    co_await NextFrame();
}

} // namespace Brantor::Zelq::Settings
