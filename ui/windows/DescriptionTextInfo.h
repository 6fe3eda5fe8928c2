#pragma once

#include "engine/ui/Label.h"
#include "ui/windows/UIInfoBase.h"

/// A text of several lines.
class DescriptionTextInfo : public UIInfoBase {
public:
    RECORD_ON(UIInfoBase, DescriptionTextInfo, _LabelText)

    Engine::Handle<Engine::Label> _LabelText;
};
