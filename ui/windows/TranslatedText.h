#pragma once

#include "engine/ui/Label.h"

#include <string>

/// A label whose text follows the user's language.
struct TranslatedText {
    std::string _TextId;
    Engine::Handle<Engine::Label> _LabelText;
};
