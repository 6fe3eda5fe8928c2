#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"

/// A cover without progress or texts, to be switched on and off.
class LoadingScreen : public Engine::Component {
public:
    RECORD(LoadingScreen, go)

    /// The first that was created.
    static Engine::Handle<LoadingScreen> Instance();

    void EnableLoadingScreen(bool status);

protected:
    void OnCreated() override;

private:
    Engine::Handle<Engine::SceneObject> go;
};
