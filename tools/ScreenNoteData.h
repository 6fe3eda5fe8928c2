#pragma once

#include "anatomy/AnatomyModule.h"
#include "engine/Math.h"
#include "engine/Record.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// A note on the view, as scenes store it.
struct ScreenNoteData {
    Engine::Vector2 _LocalPosition{0}, _SizeDelta{0};
    std::string _Text;
    std::uint8_t _ColorIndex = 0;
    std::string _PartId; // to which its line leads; empty for a free one
    ModelModes _Mode = ModelModes::None;
    Engine::Vector3 _Hitpos{0}; // on that part, in its own space
    bool _NotesFromTools = false;
    std::string _ImageName;
    RECORD(ScreenNoteData, _LocalPosition, _SizeDelta, _Text, _ColorIndex, _PartId, _Mode, _Hitpos,
           _NotesFromTools, _ImageName)
};

/// A picture that notes show.
struct ImageNoteData {
    std::string _ImageName;
    std::vector<std::uint8_t> _ImagePathArrayBytes; // PNG
    RECORD(ImageNoteData, _ImageName, _ImagePathArrayBytes)
};

} // namespace Brantor::Anatomy
