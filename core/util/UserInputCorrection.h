#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

#include <string_view>

namespace Engine {
class InputField;
}

/// On an input field whose text becomes a file's name: keeps it from ending with what such a name can't have.
class UserInputCorrection : public Engine::Component {
public:
    RECORD(UserInputCorrection)
    static constexpr std::string_view _invalidChars = "./:*?\"<>|~\\";

    static void ValidateString(Engine::InputField& inputField, std::string_view invalidChars = _invalidChars);

protected:
    void OnCreated() override;
};
