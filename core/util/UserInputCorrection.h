#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

#include <string>

namespace Engine {
class InputField;
}

/// Keeps characters out of a text that would do harm at the end of a file's name.
class UserInputCorrection : public Engine::Component {
public:
    RECORD(UserInputCorrection, _invalidChars)

    /// Cuts them off at the end; elsewhere they stay. Raises no event.
    void ValidateString(Engine::InputField& field) const;

private:
    std::string _invalidChars = "./:*?\"<>|~\\";
};
