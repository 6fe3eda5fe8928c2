#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "ui/windows/PanelBase.h"

/// The window of a question that is being written, with the parts that are right answers.
class AnatomyQuestionPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, AnatomyQuestionPanel, _TitleRect, _ExitButtonRect, AddSelectionButtonRect,
              SubmitRectButton, CancelRectButton, _SelectedObjectButtonHolder, _SelectedObjectItem,
              _BadgeTemplate)

    Rect _TitleRect, _ExitButtonRect;
    Engine::Handle<Engine::Button> AddSelectionButtonRect, SubmitRectButton, CancelRectButton;
    Rect _SelectedObjectButtonHolder;
    Engine::Template _SelectedObjectItem, _BadgeTemplate; // a row, and the small button on it
};

/// A part that is a right answer.
class SelectedObjectItem : public Engine::Component {
public:
    RECORD(SelectedObjectItem, _SelectedButtonNameRect, _DeleteButtonRect)

    Engine::Handle<Engine::Label> _SelectedButtonNameRect;
    Engine::Handle<Engine::AnchoredRect> _DeleteButtonRect;
};
