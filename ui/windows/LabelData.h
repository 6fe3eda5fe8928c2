/*
 * Bundles font style, size and alignment into one recorded value; built without arguments, it
 * means normal style, size 14, upper left.
 */
#pragma once

#include "engine/drawing/TextLayout.h"

/// How a text is set.
struct LabelData {
    Engine::FontStyle _FontStyle = Engine::FontStyle::Normal;
    int _FontSize = 14;
    Engine::Alignment _Alignment = Engine::Alignment::UpperLeft;
    RECORD(LabelData, _FontStyle, _FontSize, _Alignment)

    LabelData() = default;
    LabelData(Engine::FontStyle style, int size, Engine::Alignment alignment)
        : _FontStyle(style), _FontSize(size), _Alignment(alignment) {}
};
