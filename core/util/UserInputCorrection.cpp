/*
 * Trims forbidden characters from the end of an input field's text whenever it changes.
 */
#include "core/util/UserInputCorrection.h"

#include "engine/SceneObject.h"
#include "engine/ui/InputField.h"

using namespace Engine;

void UserInputCorrection::OnCreated() {
    if (const auto field = Object().Get<InputField>())
        field->OnValueChanged.Add(*this, [field](const std::string&) { ValidateString(*field); });
}

void UserInputCorrection::ValidateString(InputField& inputField, std::string_view invalidChars) {
    const std::string text = inputField.Text();
    // A text of nothing else gives npos, and npos + 1 is 0, so it becomes empty.
    inputField.SetTextWithoutNotify(text.substr(0, text.find_last_not_of(invalidChars) + 1));
}
