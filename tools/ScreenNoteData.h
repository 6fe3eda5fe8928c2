#pragma once

#include "anatomy/AnatomyModule.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "multiuser/wire/WireForm.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Brantor::Tools {

/// A note as saved scenes and rooms keep it.
struct ScreenNoteData {
    Engine::Vector2 _LocalPosition{0}, _SizeDelta{0};
    std::string _Text;
    std::uint8_t _ColorIndex = 0;
    std::string _PartId;                                   // empty: it is free
    Anatomy::ModelModes _Mode = Anatomy::ModelModes::None; // in which its part is seen
    Engine::Vector3 _Hitpos{0};                            // where its line ends, in the part's own space
    bool _NotesFromTools = false;                          // there; else at the part's origin
    std::string _ImageName;                                // empty: it has no picture
    bool _IsLoose = true; // nobody has put it over the model, so it finds a place beside it on each screen
    std::string _Name;    // by which a room knows it; never stored
    RECORD(ScreenNoteData, _LocalPosition, _SizeDelta, _Text, _ColorIndex, _PartId, _Mode, _Hitpos,
           _NotesFromTools, _ImageName, _IsLoose)
    WIRE_FORM_OF(ScreenNoteData, 255, 8, _LocalPosition, _SizeDelta, _PartId, _Text, _Mode, _ColorIndex)
    friend bool operator==(const ScreenNoteData&, const ScreenNoteData&) = default;
};

/// A picture of notes. Those of one scene have different names.
struct ImageNoteData {
    std::string _ImageName;
    std::vector<std::uint8_t> _ImagePathArrayBytes; // a PNG
    RECORD(ImageNoteData, _ImageName, _ImagePathArrayBytes)
    friend bool operator==(const ImageNoteData&, const ImageNoteData&) = default;
};

} // namespace Brantor::Tools
