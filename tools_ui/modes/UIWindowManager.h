#pragma once

#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"

#include <vector>

/// Keeps at most one window of the panel of tool modes open.
class UIWindowManager : public Engine::Component {
public:
    RECORD(UIWindowManager)

    static Engine::Handle<UIWindowManager> instance();

    std::vector<Engine::Action<>> OnWindowSwap; // after each swap or close

    /// The open one closes, any other takes its place.
    void SwapWindows(const Engine::Handle<Engine::SceneObject>& window);
    void CloseUIWindow(const Engine::Handle<Engine::SceneObject>& window);

protected:
    void OnCreated() override;

private:
    void TellSwap() const;

    Engine::Handle<Engine::SceneObject> _currentActiveWindow;
};
