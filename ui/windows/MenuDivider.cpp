/*
 * Shifts the line from where it stands, so calls add up: 5, then 3, moves it by 8.
 */
#include "ui/windows/MenuDivider.h"

void MenuDivider::SetLineOffset(float lineOffset) {
    _lineRectTransform->SetLocalPosition(_lineRectTransform->LocalPosition() +
                                         Engine::Vector3(lineOffset, 0, 0));
}
