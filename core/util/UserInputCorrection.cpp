#include "core/util/UserInputCorrection.h"

#include "engine/ui/InputField.h"

void UserInputCorrection::ValidateString(Engine::InputField& field) const {
    const std::string& text = field.Text();
    field.SetTextWithoutNotify(text.substr(0, text.find_last_not_of(_invalidChars) + 1));
}
