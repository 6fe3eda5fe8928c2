#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Record.h"

/// On the window with the buttons that turn what is studied to one of its sides.
class ViewportUIListeners : public Engine::Component, public Brantor::Manager {
public:
    RECORD(ViewportUIListeners)

    /// That of the open module.
    static Engine::Handle<ViewportUIListeners> instance();

protected:
    void OnCreated() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;
};
