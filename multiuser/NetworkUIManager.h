#pragma once

#include "core/scheduling/IFeature.h"

/// The room windows of the lobby and of all modules that can be used together. Without rooms there are none.
class NetworkUIManager : public Engine::Tracked,
                         public Brantor::Scheduling::Coroutines::IFeatureOf<NetworkUIManager> {
public:
    using OnSelf = Engine::Action<Engine::Handle<NetworkUIManager>>;
    using Parameters = std::vector<std::any>;

    static Engine::Handle<NetworkUIManager> Instance();

    // One for each screen that offers rooms. None calls its callbacks.
    Engine::Routine InitializeFeature(OnSelf actionOnSelf = {}, Engine::Action<> onComplete = {},
                                      Engine::Action<> onSuccess = {}, Engine::Action<> onError = {},
                                      Parameters parameters = {}) override;
    Engine::Routine InitializeFeatureLobby(OnSelf actionOnSelf = {}, Engine::Action<> onComplete = {},
                                           Engine::Action<> onSuccess = {}, Engine::Action<> onError = {},
                                           Parameters parameters = {});
    Engine::Routine InitializeFeatureDicom(OnSelf actionOnSelf = {}, Engine::Action<> onComplete = {},
                                           Engine::Action<> onSuccess = {}, Engine::Action<> onError = {},
                                           Parameters parameters = {});
    Engine::Routine InitializeFeatureUltrasound(OnSelf actionOnSelf = {}, Engine::Action<> onComplete = {},
                                                Engine::Action<> onSuccess = {},
                                                Engine::Action<> onError = {}, Parameters parameters = {});
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

    /// Enter or make the room that was chosen in the lobby, once its module has opened.
    Engine::Routine CheckForJoinLobbyRoom();
    Engine::Routine CheckForCreateLobbyRoom();
};
