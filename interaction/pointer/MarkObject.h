#pragma once

#include "engine/drawing/MeshRenderer.h"

/// Switches one of the looks on or off that the body's material has for what is selected or pointed at.
inline void MarkObject(const Engine::SceneObject& object, const char* mark, bool isOn) {
    if (const Engine::Handle<Engine::MeshRenderer> renderer = object.Get<Engine::MeshRenderer>())
        isOn ? renderer->SetFloat(mark, 1) : renderer->ClearProperty(mark);
}
