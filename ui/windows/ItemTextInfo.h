#pragma once

#include "engine/ui/Label.h"
#include "ui/windows/UIInfoBase.h"

/// A short text, such as a title.
class ItemTextInfo : public UIInfoBase {
public:
    RECORD_ON(UIInfoBase, ItemTextInfo, _LabelText)

    Engine::Handle<Engine::Label> _LabelText;
};
