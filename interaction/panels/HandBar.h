#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Event.h"
#include "engine/ui/Toggle.h"

// The bar on the user's hand. `place` is in it, like those of all its elements.

/// One of them is on at a time.
Engine::Handle<Engine::Toggle> AddToHandBar(const Engine::Handle<Engine::AnchoredRect>& place,
                                            const char* icon, const char* name, Engine::Action<bool> use);
/// The button for the other hand.
void AddOtherHand(const Engine::Handle<Engine::AnchoredRect>& place, Engine::Action<> switchHands);
