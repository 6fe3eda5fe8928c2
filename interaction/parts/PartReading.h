#pragma once

#include "core/scheduling/Manager.h"
#include "interaction/parts/CadaverImages.h"
#include "interaction/parts/Clinical.h"

#include <optional>

namespace Brantor::Anatomy {

/// What there is to read and to look at about the selected part: its definition, notes and photographs. The
/// user opens one of them at a time.
class PartReading : public Engine::Tracked, public Manager {
public:
    enum class Kind { Definition, Clinical, Cadaver };

    Clinical clinical;
    CadaverImages cadaverImages;

    std::optional<Kind> Open() const { return _open; }
    /// What a user does. The others in the room see notes and photographs too, and what they do comes the
    /// same way.
    void Switch(Kind kind, bool isOpen);
    /// As there is none for the present selection, which the others see by themselves.
    void Leave(Kind kind);

    Engine::Event<Kind, bool> OnSwitched;

private:
    Engine::Routine Begin() override;

    void FollowRoom();
    void FollowSelection();
    void Set(Kind kind, bool isOpen);

    std::optional<Kind> _open;
};

} // namespace Brantor::Anatomy
