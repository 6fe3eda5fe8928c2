/*
 * Creates the canvas that fits the platform and settles which sides windows must leave free for
 * others. CreateCanvas() has to come before Begin(), which initializes the windows through the
 * holder found there. Begin() and End() wait for the windows, so the theme comes after they are
 * ready and the canvas goes after they are done.
 */
#include "anatomy_ui/shell/ModelUIManager.h"

#include "core/Platform.h"
#include "engine/AnchoredRect.h"
#include "ui/themes/ThemeManager.h"

#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

Handle<ModelUIManager> s_instance;

} // namespace

Handle<ModelUIManager> ModelUIManager::s_Instance() { return s_instance; }

void ModelUIManager::OnCreated() {
    // The first instance stays, and a later one removes itself.
    if (s_instance)
        return Destroy();
    s_instance = this;
}

void ModelUIManager::CreateCanvas() {
    constexpr float ShareForWindows = 0.75f;
    _Canvas = Platform::Current().FormOf(_pcCanvas, _MobileCanvas, _vrCanvas).Instantiate(Scene());
    _CanvasUIReferencesHolder = _Canvas->Get<CanvasUIReferencesHolder>();
    _CanvasWidth = AsRect(&_Canvas->Transform())->Width() * ShareForWindows;
}

void ModelUIManager::MakeRoom(const std::string& forWindow, unsigned sides, bool isNeeded) {
    // What this window needed and no longer needs: from Left | Right (3) to Left (1) leaves Right
    // (2). The loop then takes away what any window still needs, so a side is given back only by
    // the last one.
    unsigned freed = std::exchange(_roomNeeded[forWindow], isNeeded ? sides : 0) & ~(isNeeded ? sides : 0);
    for (const auto& [window, others] : _roomNeeded)
        freed &= ~others;
    if (freed)
        OnRoomNeeded(freed, false);
    if (isNeeded)
        OnRoomNeeded(sides, true); // also for those that the user has brought back meanwhile
}

Routine ModelUIManager::Begin() {
    co_await _CanvasUIReferencesHolder->InitializeFeature();
    ThemeManager::Instance()->InitializeTheme();
}

Routine ModelUIManager::End() {
    co_await _CanvasUIReferencesHolder->DestroyFeature();
    _Canvas->Destroy();
    co_await NextFrame();
}

} // namespace Brantor::Anatomy
