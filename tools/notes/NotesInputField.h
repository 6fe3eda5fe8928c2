#pragma once

#include "engine/Event.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Layout.h"

namespace Brantor::Tools {

/// As high as its text, with its layout element.
class NotesInputField : public Engine::InputField, public Engine::LaidOutHandler {
public:
    RECORD_ON(Engine::InputField, NotesInputField)

    void OnLaidOut() override;
};

} // namespace Brantor::Tools
