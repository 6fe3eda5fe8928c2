#pragma once

#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/input/Pointing.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/Sight.h"

#include <string>

/// An object with all that it stands in.
inline std::string PathOf(const Engine::SceneObject& object) {
    const Engine::Transform* parent = object.Transform().Parent();
    return (parent ? PathOf(parent->Object()) + "/" : "") + object.Name();
}

/// What cuts a control off or lies over a part of it; empty for one that can be pressed all over.
inline std::string WhatCovers(const Engine::SceneObject& control) {
    using namespace Engine;
    const std::optional<Sight> sight = SightOf(control);
    const bool scrolls = bool(control.FindInParents<ScrollView>());
    if (!sight)
        return "";
    if (!scrolls && glm::distance(sight->area.Size(), AreaOnScreen(control).Size()) > 1)
        return PathOf(control) + " is cut off. ";
    for (const float x : {0.2f, 0.5f, 0.8f}) {
        for (const float y : {0.2f, 0.5f, 0.8f}) {
            const auto hits = Runtime::Current().Pointing().HitsAt(sight->area.Position() +
                                                                   sight->area.Size() * Vector2(x, y));
            if (!hits.empty() && !hits.front().object->Transform().IsWithin(control.Transform()) &&
                LiesBefore(*hits.front().object, control))
                return PathOf(control) + " lies under " + PathOf(*hits.front().object) + ". ";
        }
    }
    return "";
}

/// All that can't be pressed although it is offered.
inline std::string OutOfReach(const Engine::Scene& scene) {
    std::string found;
    for (const Engine::Transform* root : scene.Roots()) {
        for (const auto& control : root->Object().FindAllInChildren<Engine::Selectable>()) {
            if (control->IsUsable())
                found += WhatCovers(control->Object());
        }
    }
    return found;
}
