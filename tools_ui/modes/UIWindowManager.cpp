/*
 * Switches between windows by remembering the open one, and calls the OnWindowSwap listeners after
 * a swap or close.
 */
#include "tools_ui/modes/UIWindowManager.h"

#include <utility>

using namespace Engine;

namespace {

Handle<UIWindowManager> s_instance;

} // namespace

Handle<UIWindowManager> UIWindowManager::instance() { return s_instance; }

void UIWindowManager::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
}

void UIWindowManager::SwapWindows(const Handle<SceneObject>& window) {
    if (window) {
        // The handle is emptied first, so swapping to the window already open just closes it.
        const Handle<SceneObject> before = std::exchange(_currentActiveWindow, nullptr);
        if (before)
            before->SetActive(false);
        if (before != window) {
            window->SetActive(true);
            _currentActiveWindow = window;
        }
    }
    TellSwap();
}

void UIWindowManager::CloseUIWindow(const Handle<SceneObject>& window) {
    if (!window)
        return;
    _currentActiveWindow = nullptr;
    window->SetActive(false);
    TellSwap();
}

void UIWindowManager::TellSwap() const {
    // Loops over a copy, so a listener may add or remove listeners meanwhile.
    for (const Action<>& action : std::vector(OnWindowSwap))
        action();
}
