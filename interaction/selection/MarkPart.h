#pragma once

#include "anatomy/PartState.h"
#include "interaction/pointer/MarkObject.h"

/// The same for a part with its subparts, which are drawn by themselves. Those of a subpart are none.
inline void MarkPart(const Engine::SceneObject& object,
                     const Engine::Handle<Brantor::Anatomy::PartState>& withSubparts, const char* mark,
                     bool isOn) {
    MarkObject(object, mark, isOn);
    if (!withSubparts)
        return;
    for (const Engine::Handle<Engine::SceneObject>& subpart : withSubparts->_SubPartsObjects) {
        if (subpart)
            MarkObject(*subpart, mark, isOn);
    }
}
