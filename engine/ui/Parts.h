#pragma once

#include "engine/Component.h"

namespace Engine {

/// What a component is to canvases and layouts.
enum class Part {
    None,
    Graphic,
    Fade,
    Mask,
    Canvas,
    LayoutElement,
    Fitter,
    LayoutGroup,
    LaidOutHandler,
    Control
};

/// Looked up by type, since a cast for every component of every element would take most of a frame's time.
Part PartOf(const Component& component);

/// The first one of a kind on an object that is switched on. `T` must be what `part` stands for.
template <class T> T* FindPart(const SceneObject& object, Part part);

} // namespace Engine

#include "engine/SceneObject.h"

namespace Engine {

template <class T> T* FindPart(const SceneObject& object, Part part) {
    for (Component* component : object.Components()) {
        if (PartOf(*component) == part && component->IsAlive() && component->IsEnabled())
            return static_cast<T*>(component);
    }
    return nullptr;
}

} // namespace Engine
