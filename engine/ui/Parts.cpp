/*
 * Sorts components into the parts that canvases and layouts ask for, and remembers the answer for
 * each type. PartOf looks in a small table first and falls back on the casts in Classify.
 */
#include "engine/ui/Parts.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/Selectable.h"

#include <array>
#include <cstdint>
#include <typeinfo>

namespace Engine {

namespace {

// The first match wins, so the order matters: a Graphic that is also a LaidOutHandler counts as a
// Graphic and isn't found as a handler.
Part Classify(const Component& component) {
    if (dynamic_cast<const Graphic*>(&component))
        return Part::Graphic;
    if (dynamic_cast<const GroupFade*>(&component))
        return Part::Fade;
    if (dynamic_cast<const RectMask*>(&component))
        return Part::Mask;
    if (dynamic_cast<const Canvas*>(&component))
        return Part::Canvas;
    if (dynamic_cast<const LayoutElement*>(&component))
        return Part::LayoutElement;
    if (dynamic_cast<const SizeFitter*>(&component))
        return Part::Fitter;
    if (dynamic_cast<const LayoutGroup*>(&component))
        return Part::LayoutGroup;
    if (dynamic_cast<const LaidOutHandler*>(&component))
        return Part::LaidOutHandler;
    if (dynamic_cast<const Selectable*>(&component))
        return Part::Control;
    return Part::None;
}

} // namespace

Part PartOf(const Component& component) {
    struct Known {
        const std::type_info* type = nullptr;
        Part part = Part::None;
    };
    static std::array<Known, 512> known; // a type that finds its place taken is looked at again
    const std::type_info* type = &typeid(component);
    // The lowest bits of such addresses hardly differ, so they are dropped: 4096 and 4104 get
    // places 0 and 1.
    Known& entry = known[(reinterpret_cast<std::uintptr_t>(type) >> 3) % known.size()];
    if (entry.type != type)
        entry = {type, Classify(component)};
    return entry.part;
}

} // namespace Engine
