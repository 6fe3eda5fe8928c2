#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

#include <string>

/// Gives the label on its object a text in the user's language, without a line of code in the window.
class TranslatedLabel : public Engine::Component {
public:
    RECORD(TranslatedLabel, _id)

protected:
    void OnCreated() override;

private:
    std::string _id; // the text's
};
