#pragma once

#include "engine/SceneObject.h"
#include "engine/Template.h"
#include "engine/drawing/Camera.h"

#include <string>

namespace Brantor {

/// Who uses the program, and what the start has found for all to use. One for the whole run.
class Session : public Engine::Tracked {
public:
    static Session& Current();

    bool Internet = false; // the account service has answered
    std::string _UserPath; // the user's folder; empty until the first sign-in
    void InitializeUserPath(const std::string& username);

    bool QuestionAuthoringEnabled = false; // the user writes questions about the body

    Engine::Handle<Engine::SceneObject> _PlayerController; // the user's eyes and hands
    /// The eyes alone; null until there are some.
    Engine::Handle<Engine::Camera> PlayerCamera() const;
    Engine::Template _TTSTemplate; // reads names aloud; none on web builds
};

} // namespace Brantor
