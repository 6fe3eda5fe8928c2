#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/input/InputActions.h"

#include <string>

namespace Brantor {

/// Lets the user repair the program when its content is broken: the content is fetched anew after a restart.
/// Works as soon as there are dialogues, also while the loading screen stays.
class PurgeBundles : public Engine::Component {
public:
    RECORD(PurgeBundles, inputAction)

    void PerformPurging();

protected:
    void OnEnabled() override;
    void OnStarted() override;
    void OnDisabled() override;

private:
    Engine::Handle<Engine::InputMap> Map() const;

    std::string inputAction; // its name, which its map has too
};

} // namespace Brantor
