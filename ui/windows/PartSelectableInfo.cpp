/*
 * Derives the text's left edge from the first icon's measured size.
 */
#include "ui/windows/PartSelectableInfo.h"

using namespace Engine;

float PartSelectableInfo::_ImagePadding() const {
    return (static_cast<const AnchoredRect&>(Transform()).Height() - _ImagePositionRect->Height()) / 2;
}

float PartSelectableInfo::_ImageWidth() const { return _ImagePositionRect->Width(); }

void PartSelectableInfo::SetPaddingForTwoIcons() {
    // Three gaps and two icons: gaps of 5 and icons 20 wide put the edge at 55.
    _TextArea->SetOffsetMin({3 * _ImagePadding() + 2 * _ImageWidth(), _TextArea->OffsetMin().y});
}
