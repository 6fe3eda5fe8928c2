#include "multiuser/NetworkUIManager.h"

#include "engine/Runtime.h"

using namespace Engine;

namespace {

Routine OneFrame() { co_await NextFrame(); }

Routine AFrameAfterThisOne() {
    co_await FrameEnd();
    co_await NextFrame();
}

} // namespace

Handle<NetworkUIManager> NetworkUIManager::Instance() {
    return Runtime::Current().Single<NetworkUIManager>();
}

Routine NetworkUIManager::InitializeFeature(OnSelf, Action<>, Action<>, Action<>, Parameters) {
    return OneFrame();
}

Routine NetworkUIManager::InitializeFeatureLobby(OnSelf, Action<>, Action<>, Action<>, Parameters) {
    return OneFrame();
}

Routine NetworkUIManager::InitializeFeatureDicom(OnSelf, Action<>, Action<>, Action<>, Parameters) {
    return OneFrame();
}

Routine NetworkUIManager::InitializeFeatureUltrasound(OnSelf, Action<>, Action<>, Action<>, Parameters) {
    return OneFrame();
}

Routine NetworkUIManager::DestroyFeature(Action<>, Action<>, Action<>) {
    Runtime::Current().Drop<NetworkUIManager>();
    co_await NextFrame();
}

Routine NetworkUIManager::CheckForJoinLobbyRoom() { return AFrameAfterThisOne(); }
Routine NetworkUIManager::CheckForCreateLobbyRoom() { return AFrameAfterThisOne(); }
