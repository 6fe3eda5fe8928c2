#include "multiuser/NetworkUIManager.h"

#include "engine/Runtime.h"

using namespace Engine;

namespace {

Routine AFrameAfterThisOne() {
    co_await FrameEnd();
    co_await NextFrame();
}

} // namespace

Handle<NetworkUIManager> NetworkUIManager::Instance() {
    return Runtime::Current().Single<NetworkUIManager>();
}

Routine NetworkUIManager::Begin() { co_await NextFrame(); }

Routine NetworkUIManager::End() {
    Runtime::Current().Drop<NetworkUIManager>();
    co_await NextFrame();
}

Routine NetworkUIManager::CheckForJoinLobbyRoom() { return AFrameAfterThisOne(); }
Routine NetworkUIManager::CheckForCreateLobbyRoom() { return AFrameAfterThisOne(); }
