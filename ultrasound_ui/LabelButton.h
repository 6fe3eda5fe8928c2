#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Event.h"

namespace Brantor::Ultrasound {

/// A button with a text instead of an icon, as large as its place.
void AddLabelButton(const Engine::Handle<Engine::AnchoredRect>& place, const char* label,
                    Engine::Action<> call);

} // namespace Brantor::Ultrasound
